import { setTimeout as sleep } from 'node:timers/promises'
import type { KeyInput, Page } from 'puppeteer-core'
import { typeAtOnce } from './keys'

/** A person's pace; a scanner leaves less than 40 ms between two characters. */
const TYPING_DELAY_MS = 60
/** A person's Enter comes this late; a scanner's follows its last character within 120 ms. */
const ENTER_DELAY_MS = 140
/** A person puts the scanner down and looks up; a key that comes sooner is lost with a refused code. */
const SCANNER_DOWN_MS = 320
const WRITING_KEY = /^(.|Space|Equal|Comma|Minus|Period|Numpad(?!Enter).+)$/

/**
 * The keyboard and the scanner of the counter. The terminal tells them apart by their rhythm alone, so a hand is never
 * as quick behind a character as a scanner, however fast the machine runs a journey.
 */
export class Keyboard {
  #lastCharacterAt = Number.NEGATIVE_INFINITY
  #lastScanAt = Number.NEGATIVE_INFINITY

  constructor(private readonly getPage: () => Page) {}

  async scan(code: string): Promise<void> {
    await typeAtOnce(this.getPage(), `${code}\r`)
    this.#lastCharacterAt = performance.now()
    this.#lastScanAt = performance.now()
  }

  async type(text: string): Promise<void> {
    await waitUntil(this.#lastScanAt + SCANNER_DOWN_MS)
    await waitUntil(this.#lastCharacterAt + TYPING_DELAY_MS)
    await this.getPage().keyboard.type(text, { delay: TYPING_DELAY_MS })
    this.#lastCharacterAt = performance.now()
  }

  async press(key: KeyInput): Promise<void> {
    const writes = WRITING_KEY.test(key)
    await waitUntil(this.#lastScanAt + SCANNER_DOWN_MS)
    if (writes) await waitUntil(this.#lastCharacterAt + TYPING_DELAY_MS)
    if (key.endsWith('Enter')) await waitUntil(this.#lastCharacterAt + ENTER_DELAY_MS)
    await this.getPage().keyboard.press(key)
    if (writes) this.#lastCharacterAt = performance.now()
  }
}

async function waitUntil(time: number): Promise<void> {
  const remaining = time - performance.now()
  if (remaining > 0) await sleep(remaining)
}
