import { setTimeout as sleep } from 'node:timers/promises'
import type { KeyInput, Page } from 'puppeteer-core'
import { typeAtOnce } from './keys'

/** A person; a scanner leaves less than 40 ms between two characters. */
const TYPING_DELAY_MS = 60
/** A person; a scanner's Enter follows its last character within 120 ms. */
const ENTER_DELAY_MS = 140
const WRITING_KEY = /^(.|Space|Equal|Comma|Minus|Period|Numpad(?!Enter).+)$/

/**
 * The keyboard and the scanner of the counter. The terminal tells them apart by their rhythm alone, so a hand is never
 * as quick behind a character as a scanner, however fast the machine runs a journey.
 */
export class Keyboard {
  #lastCharacterAt = Number.NEGATIVE_INFINITY

  constructor(private readonly getPage: () => Page) {}

  async scan(code: string): Promise<void> {
    await typeAtOnce(this.getPage(), `${code}\r`)
    this.#lastCharacterAt = performance.now()
  }

  async type(text: string): Promise<void> {
    await this.#waitBehindCharacter(TYPING_DELAY_MS)
    await this.getPage().keyboard.type(text, { delay: TYPING_DELAY_MS })
    this.#lastCharacterAt = performance.now()
  }

  async press(key: KeyInput): Promise<void> {
    const writes = WRITING_KEY.test(key)
    if (writes) await this.#waitBehindCharacter(TYPING_DELAY_MS)
    if (key.endsWith('Enter')) await this.#waitBehindCharacter(ENTER_DELAY_MS)
    await this.getPage().keyboard.press(key)
    if (writes) this.#lastCharacterAt = performance.now()
  }

  async #waitBehindCharacter(delay: number): Promise<void> {
    const remaining = this.#lastCharacterAt + delay - performance.now()
    if (remaining > 0) await sleep(remaining)
  }
}
