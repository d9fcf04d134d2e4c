import type { Terminal } from '../terminal'
import { findControl, findCovered, waitForFrame } from './inPage'
import { waitFor } from './ShellProcess'

const pause = (milliseconds: number) => new Promise(resolve => setTimeout(resolve, milliseconds))
const STEP_PX = 25
const REST_MS = 80
/** A finger stays on what it touches. */
const DOWN_MS = 70
const PATIENCE_MS = 20_000

/** Works a terminal by touch alone. */
export class Fingers {
  constructor(private readonly getTerminal: () => Terminal) {}

  async touch(text: string, milliseconds = 50): Promise<void> {
    await this.getTerminal().hands.touch(await this.find(text), milliseconds)
  }

  /**
   * A finger that knows its way waits for nothing on the screen, but on a machine that is too busy to draw. The terminal
   * tells a touch that was made twice by the time stamps, so each carries its own, however late it is delivered.
   */
  async touchByHeart(places: readonly { x: number; y: number }[], milliseconds = 200): Promise<void> {
    const { page } = this.getTerminal()
    const line = await page.createCDPSession()
    const start = Date.now()
    for (const [index, place] of places.entries()) {
      const rest = pause(milliseconds)
      const downAt = start + index * milliseconds
      const touch = (type: 'touchStart' | 'touchEnd', at: number) =>
        line.send('Input.dispatchTouchEvent', {
          type,
          touchPoints: type === 'touchStart' ? [place] : [],
          timestamp: at / 1000,
        })
      await touch('touchStart', downAt)
      await pause(DOWN_MS)
      await touch('touchEnd', downAt + DOWN_MS)
      await rest
      await page.evaluate(waitForFrame)
    }
    await line.detach()
  }

  /** The finger comes down on the text and goes up the screen, with the tiles under it if they scroll. */
  async swipeFrom(text: string): Promise<void> {
    const { x, y } = await this.find(text)
    const finger = await this.getTerminal().page.touchscreen.touchStart(x, y)
    for (let step = 1; step <= 10; step += 1) {
      await finger.move(x, y - step * STEP_PX)
      await pause(16)
    }
    await finger.end()
  }

  /** Types the text on the on-screen keyboard. */
  async type(text: string): Promise<void> {
    for (const character of text) await this.touchElement(`[data-skbtn="${character === ' ' ? '{space}' : character}"]`)
  }

  async touchElement(selector: string): Promise<void> {
    await this.hold(selector, 50)
  }

  /** Holds a finger down for so long, as on what takes a long press. */
  async hold(selector: string, milliseconds: number): Promise<void> {
    await this.getTerminal().hands.touch(await this.locate(selector), milliseconds)
  }

  /** Where the element stands once it rests. */
  async locate(selector: string): Promise<{ x: number; y: number }> {
    const { page } = this.getTerminal()
    const element = await page.waitForSelector(selector, { visible: true })
    if (!element) throw new Error(`Nada em ${selector}.`)
    // A dialog makes room for the on-screen keyboard.
    let [before, place] = [{ x: 0, y: 0 }, await element.clickablePoint()]
    while (Math.hypot(place.x - before.x, place.y - before.y) > 1) {
      await page.evaluate(waitForFrame)
      ;[before, place] = [place, await element.clickablePoint()]
    }
    return place
  }

  /** The buttons that lead on or back and can't be touched, and the totals that can't be read. */
  readCovered(): Promise<string[]> {
    return this.getTerminal().evaluate(findCovered)
  }

  readScroll(): Promise<number> {
    return this.getTerminal().evaluate(() => document.querySelector('.selectionGridContainer')?.scrollTop ?? 0)
  }

  /**
   * Where the control stands once it rests: a dialog may still move, and a finger on tiles that roll only stops them.
   * Looking for it may scroll it into view.
   */
  async find(text: string): Promise<{ x: number; y: number }> {
    const terminal = this.getTerminal()
    const scrollBefore = await this.readScroll()
    const before = await waitFor(() => terminal.evaluate(findControl, text), PATIENCE_MS).catch(async () => {
      throw new Error(`Nada com o texto "${text}" ao alcance do dedo:\n${await terminal.text()}`)
    })
    await pause(REST_MS)
    const place = await terminal.evaluate(findControl, text)
    const rests = place?.x === before.x && place.y === before.y && (await this.readScroll()) === scrollBefore
    return place && rests ? place : this.find(text)
  }
}
