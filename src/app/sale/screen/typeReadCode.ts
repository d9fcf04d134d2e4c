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
  for (const character of code) pressKey(character, getKeyCode(character))
  pressKey('Enter', 13)
}

/** Letters and digits have the codes of their keys; the code of the character itself would read as another key. */
function getKeyCode(character: string): number {
  return /^[a-z\d]$/i.test(character) ? character.toUpperCase().charCodeAt(0) : 0
}

function pressKey(key: string, keyCode: number): void {
  const event = new KeyboardEvent('keydown', {
    key,
    code: `Key${key}`,
    keyCode,
    which: keyCode,
    bubbles: true,
    cancelable: true,
  } as KeyboardEventInit)
  document.dispatchEvent(event)
}
