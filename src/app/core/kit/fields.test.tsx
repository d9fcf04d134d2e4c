// @vitest-environment jsdom
import { act, useState } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { Provider } from 'react-redux'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createAppStore } from '@/core/store'
import { formatPhone } from '@/helper/Function/identifiers'
import { LongClick } from './LongClick'
import { NumberField } from './NumberField'
import { SelectField } from './SelectField'
import { SliderField } from './SliderField'
import { Text } from './Text'
import { TextField } from './TextField'

/**
 * Drives the kit's controls in jsdom through real DOM events and checks both what the page shows
 * and what the callbacks hear. Each test draws into the shared root, which is made anew before it
 * and unmounted after it. Small stateful wrappers stand in for a scene that stores the value, so
 * the field is redrawn with its own answer as in use. The press tests run on fake timers, which
 * must be in place before the pointer goes down.
 */
let root: Root
beforeEach(() => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  root = createRoot(document.body.appendChild(document.createElement('div')))
})
afterEach(() => {
  // Unmounting comes first, so that effect cleanups still find their elements and clear their
  // timers on the clock that started them.
  act(() => root.unmount())
  document.body.innerHTML = ''
  vi.useRealTimers()
})

/**
 * Drawing again in the same test updates the same root, with a fresh store each time; null takes
 * the content off the page.
 */
function draw(content: React.ReactNode): HTMLElement {
  act(() => root.render(<Provider store={createAppStore()}>{content}</Provider>))
  return document.body
}
/** What the operator does to the control, as React hears it. */
function write(control: HTMLInputElement | HTMLSelectElement, value: string) {
  // React keeps its own value property on the control to notice changes. The prototype's setter
  // goes past it; a plain assignment would make React take the event for no change and drop it.
  const { set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(control), 'value') ?? {}
  act(() => {
    set?.call(control, value)
    // React's onChange listens to "input" for text and sliders, but to "change" for a list.
    control.dispatchEvent(new Event(control.tagName === 'SELECT' ? 'change' : 'input', { bubbles: true }))
  })
}

function StoredNumber({ initial, heard }: { initial: number | string; heard: unknown[] }) {
  const [value, setValue] = useState<number | string>(initial)
  const store = (next: number | '') => {
    heard.push(next)
    setValue(next)
  }
  return <NumberField label="Série" value={value} min={1} max={999} onChange={store} />
}

test('a number field keeps what is typed, hands on numbers and shows the stored value when it is left', () => {
  const heard: unknown[] = []
  const input = draw(<StoredNumber initial="48" heard={heard} />).querySelector('input') as HTMLInputElement
  act(() => input.focus())
  write(input, '')
  write(input, '2,')
  expect(input.value).toBe('2,')
  write(input, '2,50x')
  expect(input.value).toBe('2,50')
  act(() => input.blur())
  expect(input.value).toBe('2,5')
  // The unfinished "2," already counts as 2, the refused "x" leaves 2.5, and leaving the field
  // reports nothing more.
  expect(heard).toEqual(['', 2, 2.5])
})

// A point before three digits groups thousands, so "1.000" is 1000, but after a lone zero it is
// decimal: "0.500" is 0.5.
test.each([
  ['1.000', 1000],
  ['1.500,00', 1500],
  ['1.234.567', 1_234_567],
  ['2.5', 2.5],
  ['0.500', 0.5],
  ['0,125', 0.125],
])('%s is typed for %d', (typed, number) => {
  const heard: unknown[] = []
  const input = draw(<StoredNumber initial="" heard={heard} />).querySelector('input') as HTMLInputElement
  write(input, typed)
  expect([input.value, heard.at(-1)]).toEqual([typed, number])
})

function Phone() {
  const [phone, setPhone] = useState('(11) 9876-5432')
  return <TextField label="Telefone" format={formatPhone} value={phone} onChange={setPhone} />
}

// The bar marks the cursor. It keeps its count of digits, not its index: in "(117|) 9876-5432"
// three digits precede it, and so they do in "(11) 7|9876-5432".
test.each([
  ['a digit that was forgotten', '(11) 9|9876-5432', '(11) 9|9876-5432'],
  ['a digit before the punctuation', '(117|) 9876-5432', '(11) 7|9876-5432'],
  ['a digit taken away', '(11) 9|6-5432', '(11) 9|654-32'],
  ['a letter', '(11) 98x|76-5432', '(11) 98|76-5432'],
])('%s in the middle of a telephone leaves the cursor there', (_what, typed, expected) => {
  const input = draw(<Phone />).querySelector('input') as HTMLInputElement
  const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value') ?? {}
  act(() => {
    set?.call(input, typed.replace('|', ''))
    // Setting the value moves the cursor to the end, so it is placed afterwards, yet before the
    // event, when the field reads it.
    input.setSelectionRange(typed.indexOf('|'), typed.indexOf('|'))
    input.dispatchEvent(new Event('input', { bubbles: true }))
  })
  const cursor = input.selectionStart ?? 0
  expect(`${input.value.slice(0, cursor)}|${input.value.slice(cursor)}`).toBe(expected)
})

test('an entry outside the limits is marked and stays as it is', () => {
  const heard: unknown[] = []
  const input = draw(<StoredNumber initial={1} heard={heard} />).querySelector('input') as HTMLInputElement
  write(input, '1000')
  // 1000 exceeds the maximum of 999 and is still handed on; the limit only marks the field.
  expect(heard).toEqual([1000])
  expect(input.getAttribute('aria-invalid')).toBe('true')
})

test('a list compares as text and shows nothing for a value that is not on offer', () => {
  const heard: unknown[] = []
  const options: { value: string | number; label: string }[] = [
    { value: 'COM1', label: 'COM1' },
    { value: 48, label: '48 colunas' },
  ]
  const list = (value: string) =>
    draw(<SelectField value={value} options={options} onChange={next => heard.push(next)} />).querySelector(
      'select',
    ) as HTMLSelectElement
  expect(list('48').selectedOptions[0]?.text).toBe('48 colunas')
  expect(list('com1').selectedOptions[0]?.text).toBe('')
  // The control's own values are places in the list: "0" picks the first option, and the callback
  // gets that option's value, "COM1".
  write(list('com1'), '0')
  expect(heard).toEqual(['COM1'])
})

test.each([
  ['lets go of a slider has moved it', 'pointerup', [50]],
  ['scrolls the page over a slider leaves it as it was', 'pointercancel', []],
])('a finger that %s', (_what, type, expected) => {
  const heard: number[] = []
  const slider = <SliderField value={75} onRelease={value => heard.push(value)} />
  const input = draw(slider).querySelector('input') as HTMLInputElement
  act(() => input.focus())
  write(input, '50')
  act(() => void input.dispatchEvent(new PointerEvent(type, { bubbles: true })))
  // The parent never stores the 50, so both endings show its 75 again.
  expect(document.querySelector('output')?.textContent).toBe('75')
  // Losing the focus must neither report a released value twice nor bring back a cancelled one.
  act(() => input.blur())
  expect(heard).toEqual(expected)
})

test('markup is drawn without whatever could act', () => {
  const body = draw(<Text>{'<b>Ana</b><img src="x" onerror="alert(1)"><script>alert(2)</script>'}</Text>)
  expect(body.querySelector('b')?.textContent).toBe('Ana')
  expect(body.innerHTML).not.toMatch(/onerror|script/)
})

/**
 * The holds of 200 and 600 ms lie on either side of the hook's default delay of 500, and the moves
 * of 8 and 40 px on either side of its 15 px swipe limit.
 */
const PRESSES = [
  { name: 'a short press is a click', by: 'touch', hold: 200, heard: ['click'] },
  { name: 'a long press is no click too', by: 'touch', hold: 600, heard: ['long'] },
  { name: 'a finger trembles', by: 'touch', hold: 200, moves: 8, heard: ['click'] },
  { name: 'a finger that rests after its swipe means nothing', by: 'touch', hold: 600, moves: 40, heard: [] },
  {
    name: 'a mouse that moves inside the tile clicks, but never long',
    by: 'mouse',
    hold: 600,
    moves: 40,
    heard: ['click'],
  },
  { name: 'scrolling is neither', by: 'mouse', hold: 600, during: 'scroll', heard: [] },
]
for (const { name, by: pointerType, hold = 200, moves, during, heard: expected } of PRESSES) {
  test(name, () => {
    vi.useFakeTimers()
    const heard: string[] = []
    const body = draw(
      <div>
        <LongClick id="tile" onClick={() => heard.push('click')} onLongClick={() => heard.push('long')} />
      </div>,
    )
    const tile = body.querySelector('#tile')
    const happen = (type: string, clientY = 0, target = tile) =>
      act(() => {
        target?.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true, pointerType, clientY }))
      })
    happen('pointerdown')
    if (moves) happen('pointermove', moves)
    // Only a scroll whose target contains the tile ends the press, so it is sent from the element
    // around it.
    if (during) happen(during, 0, during === 'scroll' ? tile?.parentElement : tile)
    act(() => void vi.advanceTimersByTime(hold))
    happen('pointerup', moves)
    // The browser's own: a finger that has swiped clicks nothing.
    if (!moves || moves < 15 || pointerType === 'mouse') happen('click', moves)
    expect(heard).toEqual(expected)
  })
}

test.each([
  ['stays', () => {}],
  ['takes the tile off the page', () => draw(null)],
])('a finger whose long press opened something that %s does not touch it when it is lifted', (_what, open) => {
  vi.useFakeTimers()
  // The element is kept in hand because the second case removes it from the page before the finger
  // is lifted.
  const tile = draw(<LongClick id="tile" onLongClick={open} />).querySelector('#tile')
  const happen = (event: Event) => act(() => void tile?.dispatchEvent(Object.assign(event, { touches: [] })))
  happen(new PointerEvent('pointerdown', { bubbles: true, isPrimary: true, pointerType: 'touch' }))
  act(() => void vi.advanceTimersByTime(700))
  // It must be cancelable, or the hook leaves it alone; preventing it keeps the browser from
  // clicking what has just opened.
  const end = new Event('touchend', { bubbles: true, cancelable: true })
  happen(end)
  expect(end.defaultPrevented).toBe(true)
})
