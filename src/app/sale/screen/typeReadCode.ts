/** A built-in scanner tells its code in one piece: it goes the way of a keyboard scanner, key by key. */

declare global {
  interface WindowEventMap {
    codeReadEvent: Event & { code?: string }
  }
}

/** Hears the device's scanner from now on; hearing it twice changes nothing. */
export function listenToDeviceScanner(): void {
  window.addEventListener('codeReadEvent', typeReadCode)
}

export function typeReadCode({ code }: { code?: string }): void {
  if (!code) return
  // A busy machine may pause between two of them.
  const timeStamp = performance.now()
  for (const character of code) pressKey(character, getKeyCode(character), timeStamp)
  pressKey('Enter', 13, timeStamp)
}

/** Letters and digits have the codes of their keys; the code of the character itself would read as another key. */
function getKeyCode(character: string): number {
  return /^[a-z\d]$/i.test(character) ? character.toUpperCase().charCodeAt(0) : 0
}

function pressKey(key: string, keyCode: number, timeStamp: number): void {
  const event = new KeyboardEvent('keydown', {
    key,
    code: `Key${key}`,
    keyCode,
    which: keyCode,
    bubbles: true,
    cancelable: true,
  } as KeyboardEventInit)
  document.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: timeStamp }))
}
