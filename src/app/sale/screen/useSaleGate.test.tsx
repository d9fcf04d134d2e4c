// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { ToastContainer } from 'react-toastify'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openKeyRoad } from '@/core/keyboard/keyRoad'
import { showAlert } from '@/core/slices/dialogQueue'
import { type AppThunk, createAppStore } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { tellLostText } from '@/sale/item/tellLostText'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_MANAGING_PRESALE, STATUS_WAITING_PAYMENT_VALUE, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { useSaleGate } from './useSaleGate'

/**
 * The `performance.now()` stamps, the never-ending command and the polled texts below all serve
 * one question: what becomes of keys that arrive while the sale cannot take them.
 */
const SODA = '7891000000106'

/**
 * Mounts the hook with its keys switched on. The toast container stands beside it because the
 * first test reads the message from the text of the page.
 */
function Gate() {
  useSaleGate(true)
  return <ToastContainer />
}

/** As a scanner types: all with one time stamp. */
function scan(code: string) {
  const timeStamp = performance.now()
  for (const key of [...code, 'Enter']) {
    const event = new KeyboardEvent('keydown', { key, code: key, bubbles: true, cancelable: true })
    // The constructor has no option for the time stamp, so own properties shadow the getters of
    // the event. For a digit the character code is also its key code: "7" gives 55 for both.
    Object.defineProperties(event, {
      keyCode: { value: key === 'Enter' ? 13 : key.charCodeAt(0) },
      timeStamp: { value: timeStamp },
    })
    document.body.dispatchEvent(event)
  }
}

/**
 * Its promise never settles, so the command is still running when the test ends.
 */
const storeSale: AppThunk<unknown> = runSaleCommand(() => new Promise(() => {}), { locks: true })
const pay = updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_VALUE })

/** The sale's scene, where products are entered. */
function openGate() {
  // Tells React that `act` is in use here; without it React warns about updates.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  window.history.pushState(null, '', '/Sale')
  const store = createAppStore()
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  const close = openKeyRoad(store, text => store.dispatch(tellLostText(text)))
  onTestFinished(() => {
    close()
    act(() => root.unmount())
  })
  // `act` runs the effects too, so the hook's window listeners are in place before a test sends
  // anything.
  act(() =>
    root.render(
      <Provider store={store}>
        <Gate />
      </Provider>,
    ),
  )
  store.dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
  return store
}

test.each<{ name: string; reason: string; before: AppThunk<unknown>[] }>([
  { name: 'while the terminal works', reason: 'o caixa estava ocupado', before: [] },
  {
    name: 'while a notice waits behind the veil',
    reason: 'foi para o pagamento',
    before: [pay, storeSale, showAlert('Pedido novo')],
  },
  {
    name: 'while a Pix is awaited',
    reason: 'foi para o pagamento',
    before: [pay, storeSale, updateSaleReducer({ tefCancelableWaiting: true })],
  },
])('a product scanned $name is told', async ({ reason, before }) => {
  // The steps go in the order of their row and the veil comes last. The first row has no steps, so
  // there the veil alone makes the terminal busy.
  const store = openGate()
  for (const step of before) store.dispatch(step)
  store.dispatch(setLoading(true))
  act(() => scan(SODA))
  // Polls, since the message need not be there as soon as the last key is sent. The pattern wants
  // a digit, the words for "not entered" and then the reason of the row, in this order.
  await expect.poll(() => document.body.textContent).toMatch(new RegExp(`\\d leitura.*não lançada.*${reason}`))
})

test.each([
  { text: 'ana', name: 'the search', index: 0, saleStatus: STATUS_WAITING_PRODUCT },
  { text: 'ana', name: 'the question that comes first', index: 1, saleStatus: STATUS_WAITING_PRODUCT },
  { text: '12', name: 'the list that has come', index: 1, saleStatus: STATUS_MANAGING_PRESALE },
] as const)('"$text", typed while the sale is busy, is for $name', async ({ text, index, saleStatus }) => {
  const store = openGate()
  const fields = [0, 1].map(() => document.body.appendChild(document.createElement('input')))
  onTestFinished(() => document.body.replaceChildren())
  // Returns false once a listener has prevented the default. A dispatched key writes nothing into
  // an input by itself, so text found in a field later was put there by the code under test.
  const type = (key: string) =>
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
  // Takes the promise's resolver, so that the test itself decides when the command ends.
  let endSale = () => {}
  const ending = new Promise<void>(resolve => {
    endSale = resolve
  })
  fields[0]?.focus()
  store.dispatch(runSaleCommand(() => ending, { locks: saleStatus === STATUS_WAITING_PRODUCT }))
  // What the field does not get, the browser does not write there.
  expect([...text].map(type)).not.toContain(true)
  store.dispatch(updateSaleReducer({ saleStatus }))
  // The focus moves while the command still runs. In the second row "ana" is typed with the first
  // field focused and must end up in the second, so the focus at the end of the command decides.
  fields[index]?.focus()
  endSale()
  await expect.poll(() => fields[index]?.value).toBe(text)
})
