import type { KeyInput, Page } from 'puppeteer-core'

const NAMED: Record<number, KeyInput> = {
  8: 'Backspace',
  9: 'Tab',
  13: 'Enter',
  27: 'Escape',
  32: 'Space',
  33: 'PageUp',
  34: 'PageDown',
  35: 'End',
  36: 'Home',
  37: 'ArrowLeft',
  38: 'ArrowUp',
  39: 'ArrowRight',
  40: 'ArrowDown',
  45: 'Insert',
  46: 'Delete',
  106: 'NumpadMultiply',
  107: 'NumpadAdd',
  109: 'NumpadSubtract',
  110: 'NumpadDecimal',
  111: 'NumpadDivide',
  187: 'Equal',
  188: 'Comma',
  189: 'Minus',
  190: 'Period',
  219: 'BracketLeft',
}

/** The key of a code that the settings bind an action to. */
export function getKeyOfCode(code: number): KeyInput {
  const named = NAMED[code]
  if (named) return named
  if (code >= 112 && code <= 123) return `F${code - 111}` as KeyInput
  if (code >= 96 && code <= 105) return `Numpad${code - 96}` as KeyInput
  const character = String.fromCharCode(code).toLowerCase()
  if (/^[a-z0-9]$/.test(character)) return character as KeyInput
  throw new Error(`Nenhuma tecla tem o código ${code}.`)
}

const SCANNER_GAP_MS = 0.2

const SIGNS: Record<string, { code: string; keyCode: number }> = {
  '*': { code: 'NumpadMultiply', keyCode: 106 },
  '-': { code: 'Minus', keyCode: 189 },
  ',': { code: 'Comma', keyCode: 188 },
  '.': { code: 'Period', keyCode: 190 },
  ' ': { code: 'Space', keyCode: 32 },
  '\r': { code: 'Enter', keyCode: 13 },
}

/**
 * Sends all keys in one go, in their order. The terminal tells a scanner from a hand by the time stamps of the keys, so
 * each carries its own: however late a busy machine delivers them, they were typed within a few milliseconds.
 */
export async function typeAtOnce(page: Page, text: string): Promise<void> {
  const line = await page.createCDPSession()
  const start = Date.now()
  const events = [...text].flatMap((character, index) => {
    const isDigit = /\d/.test(character)
    const known = SIGNS[character] ?? {
      code: `${isDigit ? 'Digit' : 'Key'}${character.toUpperCase()}`,
      keyCode: character.toUpperCase().charCodeAt(0),
    }
    const key = character === '\r' ? 'Enter' : character
    const timestamp = (start + index * SCANNER_GAP_MS) / 1000
    const press = { key, code: known.code, windowsVirtualKeyCode: known.keyCode, timestamp }
    return [
      line.send('Input.dispatchKeyEvent', { type: 'keyDown', ...press, text: character }),
      line.send('Input.dispatchKeyEvent', { type: 'keyUp', ...press }),
    ]
  })
  await Promise.all(events)
  await line.detach()
}
