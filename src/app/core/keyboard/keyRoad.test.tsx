// @vitest-environment jsdom
import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DialogHost } from '@/core/dialog/DialogHost'
import { Button } from '@/core/kit/Button'
import { Modal } from '@/core/kit/Modal'
import { OptionList } from '@/core/kit/OptionList'
import { TextField } from '@/core/kit/TextField'
import { askPermission } from '@/core/permission/askPermission'
import { PermissionPrompt } from '@/core/permission/PermissionPrompt'
import { dialogShow } from '@/core/slices/dialogQueue'
import { type AppStore, createAppStore } from '@/core/store'
import { ValueGetterKeypad } from '@/core/valueGetter/ValueGetterKeypad'
import { valueGetterShow } from '@/core/valueGetter/valueGetter'
import { setLoading, setLoadingKeyFilter } from '@/core/veil/setLoading'
import { StatusDialog } from '@/sale/screen/dialog/StatusDialog'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_CUSTOMER_NAME, STATUS_WAITING_PAYMENT_VALUE } from '@/type/sale'
import { captureNextKey, getKeyNote, openKeyRoad, takeKeys } from './keyRoad'

/**
 * Every test gets these anew from beforeEach. What the road itself keeps, its takers, overlays and
 * waiting character, lives in its module and outlasts a store, so whatever a test puts there has
 * to be taken away again.
 */
let store: AppStore
let heard: string[]
let lost: number
/**
 * Pushed in the order of opening and run backwards: drawn components let go of their keys while
 * the road still stands, and the road closes last.
 */
let stop: (() => void)[]
const hear = (text: string) => () => void heard.push(text)

/**
 * Each call makes a root of its own in the body. A taker that a test adds after drawing stands
 * before those of the same place that the components put there.
 */
function draw(content: React.ReactNode) {
  const element = document.body.appendChild(document.createElement('div'))
  const root = createRoot(element)
  act(() => root.render(<Provider store={store}>{content}</Provider>))
  stop.push(() => act(() => root.unmount()))
}

/**
 * The code of a character comes from its capital, so "a" and "A" both give 65 and "2" gives 50. A
 * named key without an entry here gets the code of its first letter, so one that is matched by its
 * code needs an entry.
 */
const KEY_CODES: Record<string, number> = {
  Enter: 13,
  Escape: 27,
  F2: 113,
  F12: 123,
  ArrowRight: 39,
  ArrowDown: 40,
  Dead: 219,
}

/** A hand that looks at the screen before each key. */
const READING_MS = 350

/** Presses keys as fast as told and answers whether the browser's own act was cancelled for the last. */
function press(keys: string[], gap = READING_MS, init: KeyboardEventInit = {}): boolean {
  let isCancelled = false
  for (const key of keys) {
    // The clock moves before the key, not after it. Timers left by the key before fire first if
    // the gap is long enough, and the last key's own timer is still open when press returns.
    act(() => void vi.advanceTimersByTime(gap))
    // The road remembers a held key by its code, so a repeat must carry the same code as its first
    // press. Without bubbling the key would never reach the listener on the window that delivers
    // it.
    const event = new KeyboardEvent('keydown', { key, code: key, bubbles: true, cancelable: true, ...init })
    Object.defineProperty(event, 'keyCode', { value: KEY_CODES[key] ?? key.toUpperCase().charCodeAt(0) })
    // The road measures gaps by the event's own time and rests by performance.now(). Both must
    // come from the faked clock, or a gap of 5 ms would not be seen as 5 ms.
    Object.defineProperty(event, 'timeStamp', { value: performance.now() })
    act(() => void (document.activeElement ?? document.body).dispatchEvent(event))
    isCancelled = event.defaultPrevented
  }
  return isCancelled
}
/** Long enough that no further key belongs to the last one. */
const settle = () => act(() => void vi.advanceTimersByTime(650))

beforeEach(() => {
  // React warns about updates in act() unless this flag says that the environment is meant for it.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  vi.useFakeTimers()
  store = createAppStore()
  heard = []
  lost = 0
  // The road opens before anything is drawn and before a window is shown, so it sees each one open
  // and knows their order.
  stop = [
    openKeyRoad(store, () => {
      lost += 1
    }),
  ]
})
afterEach(() => {
  for (const end of stop.reverse()) end()
  vi.useRealTimers()
  // Fields that a test appended by hand belong to no root. One left here with the focus would own
  // the keyboard in the next test.
  document.body.innerHTML = ''
})

const askAboutOrder = () =>
  act(() =>
    store.dispatch(
      dialogShow({
        text: 'Aceitar o cancelamento?',
        buttons: [
          { text: 'Não', hotkey: 'escape', onClick: hear('não') },
          { text: 'Sim', hotkey: 'enter', onClick: hear('sim') },
        ],
      }),
    ),
  )

test('a barcode scanned into a dialog answers nothing', () => {
  draw(<DialogHost />)
  askAboutOrder()
  // The code contains 2, and a 2 alone answers "sim", as the second half shows. Only the next
  // digit 5 ms later tells that it did not stand alone.
  press([...'7892000122106'], 5)
  press(['Enter'], 5)
  // The last timers run out here, so an answer that was merely late would be heard too. It also
  // ends the text: the 2 that follows comes more than 600 ms after the Enter.
  settle()
  expect(heard).toEqual([])

  press(['2'])
  settle()
  expect(heard).toEqual(['sim'])
})

test('a barcode scanned over the open dialog of a status presses none of its buttons', () => {
  draw(
    <Modal show>
      <Button hotkey="2" onClick={hear('2')} />
      <Button hotkey="7" onClick={hear('7')} />
      <Button keyAction="CONFIRM" onClick={hear('confirmar')} />
    </Modal>,
  )
  press([...'7892000122106'], 5)
  press(['Enter'], 5)
  settle()
  expect(heard).toEqual([])

  // The Enter comes 350 ms after the 2 and so still ends its text. It confirms only because the
  // button took the 2; behind a character without use it would be refused.
  press(['2', 'Enter'])
  settle()
  expect(heard).toEqual(['2', 'confirmar'])
})

test('Enter and Escape in a field of a dialog are its own, whatever the settings bind', () => {
  // The push answers the new length, which is above 0, so this taker says that it used every key
  // it hears. Any key that slipped past the dialog would show up as "venda".
  stop.push(takeKeys('sale', event => heard.push(`venda ${event.key}`) > 0))
  act(() => {
    const { hotkey } = store.getState().HelperSettings
    // 113 is F2, which now confirms as well. Escape is no longer bound to CANCEL and still has to
    // cancel from within the field.
    store.dispatch({ type: 'HELPER_SETTINGS', data: { hotkey: { ...hotkey, CONFIRM: 113, CANCEL: 114 } } })
    store.dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_CUSTOMER_NAME }))
  })
  draw(
    <StatusDialog status={STATUS_WAITING_CUSTOMER_NAME} onConfirm={hear('confirmar')} onCancel={hear('cancelar')}>
      <TextField aria-label="Nome" value="" />
    </StatusDialog>,
  )
  press(['A', 'Enter', 'Escape', 'F2'])
  expect(heard).toEqual(['confirmar', 'cancelar', 'confirmar'])
})

test('Enter belongs to the button that the operator walked to', () => {
  draw(
    <Modal show>
      <Button text="Voltar" onClick={hear('voltar')} />
      <Button text="Confirmar" keyAction="CONFIRM" onClick={hear('confirmar')} />
    </Modal>,
  )
  act(() => [...document.querySelectorAll('button')][0]?.focus())
  // With the focus visibly on a button of the overlay the road asks no button takers, so CONFIRM
  // does not reach "Confirmar". A dispatched key presses nothing by itself, hence the empty list.
  const isCancelled = press(['Enter'])
  expect([heard, isCancelled]).toEqual([[], false]) // the browser presses it
})

/** What the hand does at 150 ms a key, in a scene that takes digits and named keys: "!" is a question, "…" a pause. */
const HANDS = [
  { name: 'a character that nobody has a use for is ignored', does: '2 0 x 0 0 Enter', heard: '2 0 0 0 Enter' },
  { name: 'and so is the Enter behind such a text', does: 'x y Enter 7 Enter', heard: '7 Enter', lost: 1 },
  { name: 'but no other key', does: 'x F2 Enter', heard: 'F2 Enter' },
  { name: 'nor an Enter behind a rest', does: 'x … Enter', heard: 'Enter' },
  { name: 'what a key opens is answered at once', does: 'F2 ! Enter 1 0 1 Enter', heard: 'F2 sim 1 0 1 Enter' },
  { name: 'by a digit, too', does: 'F2 ! 2 7 Enter', heard: 'F2 sim 7 Enter' },
  { name: 'the rest of a text answers no question', does: '3 ! 3 Enter … Enter', heard: '3 sim', lost: 1 },
]
test.each(HANDS)('$name', ({ does, heard: expected, lost: expectedLost = 0 }) => {
  draw(<DialogHost />)
  // The scene uses a digit or a name of two or more letters. In "x y Enter 7 Enter" nobody takes x
  // or y, so the first Enter is refused and counted as lost; the 7 is taken, so the second one
  // passes.
  stop.push(takeKeys('scene', ({ key }) => /^(\d|..+)$/.test(key) && heard.push(key) > 0))
  for (const step of does.split(' ')) {
    // A question changes the place and thereby begins a new text. In "3 ! 3 Enter" the second 3 is
    // not covered by the first one's use, so its Enter is lost instead of answering.
    if (step === '!') askAboutOrder()
    else if (step === '…') act(() => void vi.advanceTimersByTime(2000))
    else press([step], 150)
  }
  settle()
  expect([heard.join(' '), lost]).toEqual([expected, expectedLost])
})

test('a held Enter does not answer the dialog that it opened', () => {
  draw(<DialogHost />)
  stop.push(
    takeKeys('scene', () => {
      askAboutOrder()
      return true
    }),
  )
  press(['Enter'])
  // A repeat does not renew what was noted when the key went down. That was the scene, the owner
  // is now the dialog, and the difference swallows both repeats.
  press(['Enter', 'Enter'], 30, { repeat: true })
  settle()
  expect(heard).toEqual([])
  // One dialog means both that nobody answered it and that the repeats did not ask a second time.
  expect(store.getState().HelperDialog.dialogs).toHaveLength(1)
})

test('a held Enter does not answer what the sale asks next', () => {
  stop.push(
    takeKeys('sale', event => {
      // The owner stays "sale" here. Only the status in the remembered place changes, and that
      // alone must be enough to stop the repeats.
      act(() => store.dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_VALUE })))
      return heard.push(event.key) > 0
    }),
  )
  press(['Enter'])
  press(['Enter', 'Enter'], 30, { repeat: true })
  expect(heard).toEqual(['Enter'])
  press(['Enter'])
  expect(heard).toEqual(['Enter', 'Enter'])
})

test('a product scanned under the veil is told, and not given away', () => {
  act(() => store.dispatch(setLoading(true, 'Sincronizando com a nuvem...')))
  press([...'7891000000106', 'Enter'], 5)
  expect(lost).toBe(1)
  // The first Enter ended the text of the code, so this one has no text behind it and is dropped
  // by the veil without being told.
  press(['Enter'])
  expect(lost).toBe(1)
})

test('a key that was held under the veil acts on nothing behind it', () => {
  stop.push(takeKeys('sale', event => heard.push(event.key) > 0))
  press(['Enter'])
  act(() => store.dispatch(setLoading(true)))
  // This press is noted with the veil as its owner. Its repeats find the sale in front and no
  // longer match.
  press(['Enter'])
  act(() => store.dispatch(setLoading(false)))
  press(['Enter', 'Enter'], 30, { repeat: true })
  expect(heard).toEqual(['Enter'])
})

test('a dialog that comes to the front lies over the value entry whose keys it takes', () => {
  draw([<DialogHost key="dialog" />, <ValueGetterKeypad key="getter" />])
  act(() => store.dispatch(dialogShow({ title: 'Troco', autoConfirmSeconds: 1 })))
  act(() => store.dispatch(dialogShow({ title: 'Pedido novo' })))
  act(() => store.dispatch(valueGetterShow({ title: 'Quantidade' })))
  const titles = () => [...document.querySelectorAll('.modal-title')].map(({ textContent }) => textContent)
  // The order in the document stands for the layers: the last one lies in front.
  expect(titles()).toEqual(['Troco', 'Quantidade'])
  // The second dialog was queued before the value entry, but it opens only now that its turn has
  // come, and so counts as the newer of the two.
  act(() => void vi.advanceTimersByTime(1000))
  expect(titles()).toEqual(['Quantidade', 'Pedido novo'])
})

test('a dialog that opens over the permission prompt has the keys, and a prompt over a dialog has them', () => {
  draw([<DialogHost key="dialog" />, <PermissionPrompt key="prompt" onStrayScan={hear('produto')} />])
  act(() => store.dispatch(askPermission('*')))
  askAboutOrder()
  press(['Enter'])
  expect([heard, store.getState().HelperAskPermission.visible]).toEqual([['sim'], true])

  // The dialog is answered, so this Escape goes to the prompt that is left. The two can then open
  // in the opposite order.
  press(['Escape'])
  askAboutOrder()
  act(() => store.dispatch(askPermission('*')))
  press(['Escape'])
  // "não" listens to Escape as well. Its absence shows that the key stopped at the prompt.
  expect([heard, store.getState().HelperAskPermission.visible]).toEqual([['sim'], false])
})

test('of value entry and dialog the one that opened last has the keys', () => {
  draw([<DialogHost key="dialog" />, <ValueGetterKeypad key="getter" />])
  act(() => store.dispatch(valueGetterShow({ autoClose: true, onConfirm: value => heard.push(`valor ${value}`) })))
  press(['4'])
  askAboutOrder()
  // A pause longer than the 600 ms of a rest, so the 2 is no continuation of the 4 typed before
  // the question.
  act(() => void vi.advanceTimersByTime(2000))
  press(['2'])
  settle()
  press(['2', 'Enter'])
  settle()
  // The value is 42 and not 422: the entry kept its 4 and never saw the 2 that answered the
  // dialog.
  expect(heard).toEqual(['sim', 'valor 42'])
})

test('the veil holds every key back, but the filter still sees the cancel key', () => {
  draw(<Button text="Reimprimir" keyAction="REPRINT_SALE" onClick={hear('reimprimir')} />)
  act(() => store.dispatch(setLoading(true)))
  // The filter is asked before the owner is judged and hears F2 too. It declines that one, and the
  // veil then swallows it.
  setLoadingKeyFilter(event => {
    if (event.key === 'Escape') heard.push('cancelar')
    return event.key === 'Escape'
  })
  press(['F2', 'Escape'])
  // The teardown does not remove the filter, so the test has to.
  setLoadingKeyFilter(null)
  act(() => store.dispatch(setLoading(false)))
  press(['F2'])
  expect(heard).toEqual(['cancelar', 'reimprimir'])
})

test('a button leaves letters to the field that has the focus, and its key works from there', () => {
  draw([
    <Button key="a" text="Item avulso" hotkey="a" onClick={hear('a')} />,
    <Button key="F2" text="Reimprimir" keyAction="REPRINT_SALE" onClick={hear('F2')} />,
    <TextField key="field" label="Nome" value="" />,
  ])
  document.querySelector('input')?.focus()
  // A key that writes into the field is offered to no button and keeps its default, which is what
  // puts the letter there.
  expect(press(['a'])).toBe(false)
  press(['F2'])
  document.querySelector('input')?.blur()
  press(['A'])
  expect(heard).toEqual(['F2', 'a'])
})

test('an accent belongs to the word in the focused field, not to the command on its key', () => {
  draw([
    <Button key="button" text="Consultar cliente" keyAction="CONSULT_CUSTOMER" onClick={hear('cliente')} />,
    <TextField key="field" label="Produto" value="" />,
  ])
  document.querySelector('input')?.focus()
  // The answer covers only the last key, "é". That the dead key pressed no button shows in the
  // empty list.
  expect(press([...'caf', 'Dead', 'é'])).toBe(false)
  expect(heard).toEqual([])
})

test("a scanner's line feed, which comes as Ctrl+J, is no key", () => {
  stop.push(takeKeys('sale', event => heard.push(event.key) > 0))
  press(['Enter', 'j'], 5, { ctrlKey: true })
  // AltGr arrives as Ctrl with Alt, so this j is a typed character and is heard, unlike the one
  // before it.
  press(['j'], READING_MS, { ctrlKey: true, altKey: true })
  expect(heard).toEqual(['Enter', 'j'])
})

test('only the buttons of the dialog in front answer to keys', () => {
  draw([
    <Button key="behind" text="Atrás" hotkey="Enter" onClick={hear('atrás')} />,
    <Modal key="front" show footer={<Button text="Frente" hotkey="Enter" onClick={hear('frente')} />} />,
  ])
  expect(press(['Enter'])).toBe(true)
  expect(heard).toEqual(['frente'])
})

test('in a menu over the sale Enter presses the option that the arrows reached', () => {
  draw(
    <Modal show>
      <OptionList options={[{ text: 'Reimprimir cupom', onClick: hear('reimprimir') }]} onCancel={hear('voltar')} />
    </Modal>,
  )
  stop.push(takeKeys('sale', event => heard.push(`venda ${event.key}`) > 0))
  press(['ArrowDown'])
  // The arrow moved the focus onto the option. The Enter is left uncancelled, because a cancelled
  // one would keep the browser from clicking.
  expect(press(['Enter'])).toBe(false) // left to the browser, which clicks the button
  expect(document.activeElement?.textContent).toBe('Reimprimir cupom')
  press(['Escape'])
  expect(heard).toEqual(['voltar'])
})

test('the note tells the owner and the state before anybody acted', () => {
  const owners: unknown[] = []
  stop.push(takeKeys('sale', event => owners.push(getKeyNote(event)?.owner) > 0))
  press(['Enter'])
  const field = document.body.appendChild(document.createElement('input'))
  field.focus()
  // Enter writes nothing into an input, so it still reaches the sale's taker, now with the field
  // noted as owner.
  press(['Enter'])
  expect(owners).toEqual(['sale', 'field'])
})

test('what the sale does with a key leaves the focused field its editing', () => {
  stop.push(takeKeys('sale', () => true))
  document.body.appendChild(document.createElement('input')).focus()
  expect(press(['Backspace'])).toBe(false)
  expect(press(['Enter'])).toBe(true)
  // Up and down move something only in a select or a textarea; elsewhere a taken arrow is
  // cancelled.
  document.body.appendChild(document.createElement('select')).focus()
  expect(press(['ArrowDown'])).toBe(false)
})

test('digits go on to the sale behind the change', () => {
  draw(<DialogHost />)
  stop.push(takeKeys('sale', event => heard.push(event.key) > 0))
  act(() => store.dispatch(dialogShow({ title: 'Troco', allowNumericKeys: true })))
  // F12 and Enter are no digits and end at the dialog. The 7 is offered to the dialog first and
  // goes on because it is left unused.
  press(['F12', '7', 'Enter', '8'])
  expect(heard).toEqual(['7', '8'])
})

test('a suggestion taken from a list comes as a key without a name, which nobody hears', () => {
  stop.push(takeKeys('scene', () => void heard.push('a key')))
  // A plain Event is no KeyboardEvent, so no note is made, and without a note nothing is
  // delivered.
  document.body.dispatchEvent(new Event('keydown', { bubbles: true, cancelable: true }))
  expect(heard).toEqual([])
})

test('the next key goes to whoever waits for it, and to nobody else', () => {
  draw(<Button text="Reimprimir" keyAction="REPRINT_SALE" onClick={hear('reimprimir')} />)
  captureNextKey(event => heard.push(event.key))
  // The key that asked for the next one may still be down. Its repeat is swallowed and the wait
  // goes on.
  press(['Enter'], 30, { repeat: true })
  // The first F2 ends the wait and is kept from the button; the second one takes the usual road.
  press(['F2', 'F2'])
  expect(heard).toEqual(['F2', 'reimprimir'])
})

const BROWSER_KEYS: { key: string; modifiers?: KeyboardEventInit; cancelled: boolean }[] = [
  { key: 'F5', cancelled: true },
  { key: 'w', modifiers: { ctrlKey: true }, cancelled: true },
  { key: 'Delete', modifiers: { ctrlKey: true, shiftKey: true }, cancelled: true },
  { key: 'ArrowLeft', modifiers: { altKey: true }, cancelled: true },
  { key: 'c', modifiers: { ctrlKey: true }, cancelled: false },
  { key: 'ArrowLeft', modifiers: { ctrlKey: true }, cancelled: false },
  { key: '/', modifiers: { ctrlKey: true, altKey: true }, cancelled: false },
  { key: 'a', cancelled: false },
]
for (const { key, modifiers, cancelled } of BROWSER_KEYS) {
  test(`${Object.keys(modifiers ?? {}).join(' ')} ${key} ${cancelled ? 'never reaches' : 'is left to'} the browser`, () => {
    // No taker is on the road here, so a cancelled key was cancelled by the road's own rule for
    // browser keys.
    expect(press([key], 200, modifiers)).toBe(cancelled)
  })
}
