import { TAB_STOPS } from '@/core/kit/Modal'

/** Presses a key that has waited, as if it came now: on whatever has the focus by then. */
export function pressAgain(event: KeyboardEvent): void {
  const again = new KeyboardEvent('keydown', event)
  Object.defineProperties(again, { keyCode: { value: event.keyCode }, timeStamp: { value: event.timeStamp } })
  const focused = document.activeElement ?? document.body
  // A built-in scanner's keys are sent to the document: they write into no field.
  const isFromScanner = event.target === document
  if ((isFromScanner ? document : focused).dispatchEvent(again) && !isFromScanner) doAsBrowser(again, focused)
}

/** What the browser does by itself with a key of the keyboard, but not with one that a program presses. */
function doAsBrowser({ key, shiftKey }: KeyboardEvent, focused: Element): void {
  if (key === 'Tab') moveFocus(focused, shiftKey ? -1 : 1)
  else if (key === 'Enter' && focused instanceof HTMLButtonElement) focused.click()
  else if (key === 'Backspace') document.execCommand('delete')
  else if (key.length === 1) document.execCommand('insertText', false, key)
}

function moveFocus(from: Element, step: number): void {
  const area = from.closest('.modal') ?? document
  const stops = [...area.querySelectorAll<HTMLElement>(TAB_STOPS)].filter(stop => stop.offsetParent !== null)
  const next = stops[stops.indexOf(from as HTMLElement) + step]
  next?.focus()
  if (next instanceof HTMLInputElement) next.select()
}
