import { setTimeout as sleep } from 'node:timers/promises'
import type { KeyInput, Page } from 'puppeteer-core'
import { typeAtOnce } from './keys'

/** A person's pace, without a look at the screen. A scanner's Enter follows its last character within 120 ms. */
const KEY_MS = 150
const TOUCH_MS = 200

type Point = { x: number; y: number }

/**
 * The one pair of hands at the counter, with its scanner. They know the way by heart, and are never quicker than a person,
 * however fast the machine runs a journey: the terminal tells a hand from a scanner by its rhythm alone.
 */
export class Hands {
  constructor(private readonly getPage: () => Page) {}

  async scan(code: string): Promise<void> {
    await typeAtOnce(this.getPage(), `${code}\r`)
    await sleep(KEY_MS)
  }

  async type(text: string): Promise<void> {
    for (const character of text) {
      await this.getPage().keyboard.type(character)
      await sleep(KEY_MS)
    }
  }

  async press(key: KeyInput): Promise<void> {
    await this.getPage().keyboard.press(key)
    await sleep(KEY_MS)
  }

  /** Types words and named keys on without a look at the screen, at a pace of its own: "101 Enter F1 Enter". */
  async typeOn(keys: string, pace: number): Promise<void> {
    for (const word of keys.split(' ')) {
      for (const key of /^(F\d+|Enter|Escape|Tab|Arrow\w+)$/.test(word) ? [word] : word) {
        // A hand waits for no answer.
        void this.getPage().keyboard.down(key as KeyInput)
        void this.getPage().keyboard.up(key as KeyInput)
        await sleep(pace)
      }
    }
  }

  async click({ x, y }: Point): Promise<void> {
    await this.getPage().mouse.click(x, y)
    await sleep(TOUCH_MS)
  }

  /** Puts a finger down for so long. */
  async touch({ x, y }: Point, milliseconds = 50): Promise<void> {
    const finger = await this.getPage().touchscreen.touchStart(x, y)
    await sleep(milliseconds)
    await finger.end()
    await sleep(TOUCH_MS - 50)
  }
}
