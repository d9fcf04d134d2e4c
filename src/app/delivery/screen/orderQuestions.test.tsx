// @vitest-environment jsdom
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { expect, onTestFinished, test, vi } from 'vitest'
import { DialogHost } from '@/core/dialog/DialogHost'
import { openKeyRoad } from '@/core/keyboard/keyRoad'
import { checkNewEvents } from '@/delivery/ifood/checkNewEvents'
import { MERCHANT_API, openTestMarketplace } from '@/delivery/openTestMarketplace'
import { updateFood99ManagerScene, updateIFoodManagerScene } from '@/delivery/order/refreshOrderList'
import { db } from '@/helper/Database/database'
import { sleep } from '@/helper/Function/sleep'
import { pollRemoteRequest } from '@/sync/remote/pollRemoteRequest'
import type { SettingsPatch } from '@/type/HelperSettings'
import { stubShell } from '../../../../standins/shell/stubShell'
import { Food99ManagerScene } from './Food99ManagerScene'
import { IFoodCancellationDialog } from './IFoodCancellationDialog'
import { IFoodManagerScene } from './IFoodManagerScene'

/** Something asked about an order: the last button asks, and those before it lead there. */
interface Question {
  /** Its number at 99Food or at iFood. */
  number: string
  buttons: readonly string[]
  /** "*" stands for the order. */
  path: string
  /** What has happened to the order. */
  news?: Record<string, unknown>
}

/**
 * Confirming, cancelling and answering a request share this path, so only the buttons pressed tell
 * these rows apart.
 */
const ACTION = '/food99/order-action'
const REASON = 'Item esgotado'
const pending = { status: 'PENDING', reasons: [] }

/**
 * The beginning of the number decides in ask() which scene is drawn, and the last button must be
 * the one that sends the request to the path. Rows with news first need that event to reach the
 * order, or their buttons would have nothing to answer.
 */
const QUESTIONS: readonly Question[] = [
  { number: '4711', path: '/food99/cancellation-reasons', buttons: ['Cancelar pedido'] },
  { number: '4711', path: ACTION, buttons: ['Cancelar pedido', REASON, 'Confirmar cancelamento'] },
  { number: '4711', path: ACTION, buttons: ['Confirmar pedido', 'Confirmar'] },
  {
    number: '4711',
    path: ACTION,
    buttons: ['Responder cancelamento', 'Aceitar cancelamento'],
    news: { cancelRequest: pending },
  },
  {
    number: '4711',
    path: ACTION,
    buttons: ['Responder reembolso', 'Aceitar reembolso'],
    news: { refundRequest: pending },
  },
  {
    number: '1003',
    path: `${MERCHANT_API}/order/v1.0/orders/*/cancellationReasons`,
    buttons: ['Cancelar pedido'],
  },
  {
    number: '1003',
    path: `${MERCHANT_API}/order/v1.0/orders/*/requestCancellation`,
    buttons: ['Cancelar pedido', 'Item indisponível', 'Confirmar cancelamento'],
  },
  {
    number: '1003',
    path: `${MERCHANT_API}/order/v1.0/orders/*/confirm`,
    buttons: ['Confirmar pedido', 'Confirmar'],
  },
]

/**
 * The rest after each press, in which React and pending promises can settle; longer waits are
 * multiples of it.
 */
const REST_MS = 60

/** Presses the last button or option with this text, which belongs to what is in front. */
async function press(text: string) {
  // Matches part of the text, so "Confirmar" also fits "Confirmar pedido". The last match in
  // document order wins, and ask() renders the dialogs after the scene for that reason. Disabled
  // buttons don't count, so the poll below also waits until a button is enabled.
  const find = () =>
    [...document.querySelectorAll<HTMLButtonElement | HTMLOptionElement>('button:enabled, option')].findLast(element =>
      element.textContent.includes(text),
    )
  await expect.poll(find, { message: text }).toBeTruthy()
  const found = find()
  // An option is chosen by setting it and sending a change event from its select; the event must
  // bubble, because React listens at the root.
  if (found instanceof HTMLOptionElement) {
    found.selected = true
    found.closest('select')?.dispatchEvent(new Event('change', { bubbles: true }))
  } else found?.click()
  await sleep(REST_MS)
}

/** An order's question is asked on the manager scene, and its answer held back. */
async function ask({ number, path, buttons, news }: Question, settings: SettingsPatch = {}) {
  // jsdom has no ResizeObserver, so an idle one stands in before anything is rendered.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  )
  const marketplace = await openTestMarketplace(settings)
  const { receive, portal, store, dispatch, closeQuestions } = marketplace
  // 4711 is an order of 99Food, 1003 one of iFood.
  const isFood99 = number.startsWith('47')
  const { id } = await receive(number)
  // The event is laid down at the portal first and fetched by the poll after it, so the stored
  // order carries the request before the scene is drawn.
  if (news) {
    await portal.orderEvent(id, news)
    await dispatch(pollRemoteRequest())
    closeQuestions()
  }
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => root.unmount())
  root.render(
    <Provider store={store}>
      {isFood99 ? <Food99ManagerScene /> : <IFoodManagerScene />}
      <IFoodCancellationDialog />
      <DialogHost />
    </Provider>,
  )
  // The order is selected only once the list shows a card, and it is read from the database then,
  // with any news already in it.
  await expect.poll(() => document.querySelector('.OrderCard')).toBeTruthy()
  if (isFood99) dispatch(updateFood99ManagerScene({ selectedFood99Order: await db.food99order.get(id) }))
  else dispatch(updateIFoodManagerScene({ selectedIFoodOrder: await db.ifoodorder.get(id) }))
  await sleep(REST_MS)
  // These presses come before anything is held back, so requests on the way, such as the one for
  // cancellation reasons, still get their answers.
  for (const text of buttons.slice(0, -1)) await press(text)
  let answer = () => {}
  // A promise runs its executor at once, so answer is already the real resolve function when
  // onTestFinished receives it below. A test that fails halfway thus still releases the held
  // requests.
  const until = new Promise<void>(resolve => {
    answer = resolve
  })
  onTestFinished(answer)
  // Puts the order's id in place of the "*"; a path without one, as at 99Food, stays as it is.
  const held = path.replace('*', id)
  await portal.script({ path: held, until })
  // The Portal's messages tell of it no sooner.
  await portal.script({ path: '/request/verify-pending', until, times: Number.POSITIVE_INFINITY })
  await press(buttons.at(-1) ?? '')
  // The request has arrived at the portal before the caller looks at the screen, so what see()
  // reads first is the state of waiting.
  await expect.poll(() => portal.calls(held)).toHaveLength(1)
  return {
    /** All but the list. */
    see: () => [...document.querySelectorAll('.OrderDetail, .OrderActions, .modal')].map(part => part.innerHTML),
    async answer() {
      answer()
      await sleep(5 * REST_MS)
    },
  }
}

// Compares the markup before and after the answer. The list is left out of see(), so a change
// there alone does not pass: the detail, the actions or a dialog must react.
test.each(QUESTIONS)('$path after $buttons: an answer that is waited for counts', async question => {
  const { see, answer } = await ask(question)
  const before = see()
  await answer()
  await expect.poll(see).not.toEqual(before)
})

test('an order that is confirmed on its scene gets its ticket: without one nobody cooks', async () => {
  const tickets: string[] = []
  // Collects raw print jobs only; other channels of the shell are ignored.
  stubShell(async (channel, job: { bytes: string }) => {
    if (channel === 'print_raw') tickets.push(job.bytes)
  })
  const confirmation = {
    number: '1003',
    path: `${MERCHANT_API}/order/v1.0/orders/*/confirm`,
    buttons: ['Confirmar pedido', 'Confirmar'],
  }
  const printer = { active: true, model: 'escpos', connection: 'network', address: '127.0.0.1' } as const
  const { answer } = await ask(confirmation, { printer })
  // The confirmation is still held back here, so a ticket at this point would have been printed
  // for an order not yet confirmed.
  expect(tickets).toEqual([])
  await answer()
  await expect.poll(() => tickets).toEqual([expect.stringContaining('ITENS DO PEDIDO')])
})

test('a customer’s cancellation is not refused by whoever types on: the kitchen would cook for nobody', async () => {
  const { store, ifood, portal, receive } = await openTestMarketplace()
  const { id } = await receive('1003')
  const request = { fullCode: 'CONSUMER_CANCELLATION_REQUESTED', metadata: { CANCEL_REASON: 'Demora' } }
  // The order matters: the customer's request follows the confirmation, as it concerns an order
  // that is already accepted.
  for (const event of [{ fullCode: 'CONFIRMED' }, request]) await portal.orderEvent(id, event)
  await checkNewEvents(ifood)
  onTestFinished(openKeyRoad(store, () => {}))
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  onTestFinished(() => root.unmount())
  // No manager scene is rendered, so the question has to reach the operator through the dialog
  // host alone.
  root.render(
    <Provider store={store}>
      <DialogHost />
    </Provider>,
  )
  // Rests 120 ms before each key and 300 ms after the last, so that each key meets the screen its
  // predecessor left, and a request has time to arrive.
  const type = async (...keys: string[]) => {
    for (const key of keys) {
      await sleep(2 * REST_MS)
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key, code: key, bubbles: true }))
    }
    await sleep(5 * REST_MS)
  }
  const answers = async () => (await portal.calls(`${MERCHANT_API}/order/v1.0/orders/${id}/*`)).map(({ path }) => path)
  // Digits and two Enters, as someone typing on would send them, must leave the request
  // unanswered.
  await type('1', '0', '3', 'Enter', 'Enter')
  expect(await answers()).toEqual([])
  // Two steps to the right before Enter make the choice deliberate, and exactly one call, the
  // acceptance, may follow.
  await type('ArrowRight', 'ArrowRight', 'Enter')
  expect(await answers()).toEqual([expect.stringContaining('acceptCancellation')])
})
