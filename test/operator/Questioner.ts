import { setTimeout as sleep } from 'node:timers/promises'
import { expect } from 'vitest'
import type { Terminal } from '../terminal'
import type { Fingers } from './Fingers'
import { countSold, findPointsBeside, readQuestion } from './inPage'
import { waitFor } from './ShellProcess'

/** Where the next scan sells. */
const PRODUCTS = 'WAITING_PRODUCT'
const CODES = ['7891000000106', '7896000110015']
const PATIENCE_MS = 20_000
/** The first product of a sale may be asked about six times. */
const WHOLE_CHAIN_MS = 60_000
const MOST_STEPS = 25
/** No finger comes down sooner on what has opened by itself. */
const SEEING_MS = 250
/** The store's comandas, which the terminal reads anew by itself, and the stored sales, which are listed in their own time. */
const FOLLOWED = /^(preSaleList|preSaleCounter|filteredPreSale|searchDocument)/

/** What a finger touches; a function does what else the customer or the scanner does. */
type Touches = string | readonly (string | (() => Promise<unknown>))[]
/** The touches of an answer, and the question that it leads to. */
type Answer = readonly [touches: Touches, leadsTo?: string]

export interface Question {
  /** As `readQuestion` names it. */
  asks: string
  /** Where it is opened, and how; without touches the question before it leads here. */
  at?: string
  by?: Touches
  no: Answer
  yes: Answer
  /** What leads on to the questions behind it. */
  goesOn?: 'no' | 'yes'
  /** It is only asked of a new sale. */
  startsSale?: true
  /** It is only asked while nothing is being sold. */
  needsFreeCounter?: true
}

/** Opens whatever a store may ask, touches beside it, and answers it both ways. */
export class Questioner {
  #scans = 0
  /** It only wants to be read, and has one button. */
  readonly #notice: Question = { asks: 'NOTICE', no: [[() => this.#closeNotice()]], yes: [[() => this.#closeNotice()]] }

  constructor(
    private readonly getTerminal: () => Terminal,
    private readonly fingers: Fingers,
    private readonly questions: readonly Question[],
    /** Where there is no scanner, a guest touches what he buys. */
    private readonly buy?: () => Promise<unknown>,
  ) {}

  /** Opens it twice, for each of its answers. */
  async try(asks: string): Promise<void> {
    await this.#reach(asks)
    await this.#touchBeside(asks)
    await this.#answer(asks, 'no')
    await this.#sell()
    await this.#reach(asks)
    await this.#answer(asks, 'yes')
    await this.#sell()
  }

  /** Goes through the questions before it, whatever stands open now. */
  async #reach(asks: string): Promise<void> {
    const { at = PRODUCTS, by, startsSale, needsFreeCounter } = this.#find(asks)
    const trail: string[] = []
    if (startsSale || needsFreeCounter) await this.#empty()
    if (startsSale && by) await this.#sell()
    while (trail.length < MOST_STEPS) {
      const here = await this.#readSettled()
      if (here === asks) return
      trail.push(here)
      const mayBeEmpty = startsSale || needsFreeCounter
      if (here === PRODUCTS && !mayBeEmpty && (await this.#countSold()) === 0) await this.#sell()
      else if (here === at && by) await this.#open(asks)
      else if (here === PRODUCTS && at !== PRODUCTS) await this.#reach(at)
      else if (here === PRODUCTS) await this.#scan()
      else await this.#pass(here)
    }
    throw new Error(`${asks} was not reached: ${trail.join(' > ')}`)
  }

  async #answer(asks: string, choice: 'no' | 'yes'): Promise<void> {
    const [touches, leadsTo = PRODUCTS] = this.#find(asks)[choice]
    await this.#touch(touches)
    await this.#wait(async () => (await this.#read()) === leadsTo, `${asks}: "${choice}" leads to ${leadsTo}`)
  }

  async #open(asks: string): Promise<void> {
    const { at = PRODUCTS, by = [] } = this.#find(asks)
    await this.#touch(by)
    await this.#wait(async () => !['', at].includes(await this.#read()), `${asks} opens`)
  }

  /** What follows depends on the sale. */
  async #pass(here: string): Promise<void> {
    const { goesOn = 'yes', ...question } = this.#find(here)
    await this.#touch(question[goesOn][0])
    // It may stand there for a moment after the veil: what it leads to is still on its way.
    await this.#wait(async () => !['', here].includes(await this.#read()), `${here} closes`)
  }

  /** Touches the buttons that lie dimmed behind it. */
  async #touchBeside(asks: string): Promise<void> {
    const terminal = this.getTerminal()
    const before = await this.#readAll()
    for (const index of [0, 1, 2]) {
      // The first touch may close the on-screen keyboard: then the dialog moves.
      const point = (await terminal.evaluate(findPointsBeside))[index]
      if (point) await terminal.hands.touch(point)
      await sleep(60)
    }
    expect(await this.#readAll(), `${asks}: a touch beside it`).toEqual(before)
  }

  /** Cancels what is in the sale. */
  async #empty(): Promise<void> {
    await this.#answerUntil(async () => true)
    if ((await this.#countSold()) === 0) return
    await this.#open('CONFIRMING_CURRENT_SALE_CANCELATION')
    await this.#answerUntil(async () => (await this.#countSold()) === 0)
  }

  /** The next scan enters, whatever is asked about it. */
  async #sell(): Promise<void> {
    await this.#answerUntil(async () => true)
    const before = await this.#countSold()
    await this.#scan()
    await this.#answerUntil(async () => (await this.#countSold()) === before + 1)
  }

  /** Answers until the sale waits for a product, and is as it should be. */
  async #answerUntil(isReached: () => Promise<boolean>): Promise<void> {
    const trail: string[] = []
    const start = performance.now()
    while (performance.now() - start < WHOLE_CHAIN_MS) {
      const here = await this.#readSettled()
      if (here !== trail.at(-1)) trail.push(here)
      if (here !== PRODUCTS) await this.#pass(here)
      else if (await isReached()) return
    }
    throw new Error(`The next scan does not sell: ${trail.join(' > ')}`)
  }

  #countSold(): Promise<number> {
    return this.getTerminal().evaluate(countSold)
  }

  #find(asks: string): Question {
    const question = [...this.questions, this.#notice].find(question => question.asks === asks)
    if (!question) throw new Error(`Nobody expected this question: ${asks}`)
    return question
  }

  async #closeNotice(): Promise<void> {
    const [notice] = (await this.getTerminal().state('HelperDialog')).dialogs
    if (notice) await this.fingers.touch(notice.buttons[0]?.text ?? 'Ok')
  }

  async #touch(touches: Touches): Promise<void> {
    for (const touch of [touches].flat()) await (typeof touch === 'string' ? this.fingers.touch(touch) : touch())
  }

  /** Until the terminal has taken it or asks something. */
  async #scan(): Promise<void> {
    const before = await this.#countSold()
    this.#scans += 1
    await (this.buy ? this.buy() : this.getTerminal().scan(CODES[this.#scans % CODES.length] ?? ''))
    const isTaken = async () => (await this.#countSold()) > before || ![PRODUCTS, ''].includes(await this.#read())
    await this.#wait(isTaken, 'the next scan sells')
  }

  #read(): Promise<string> {
    return this.getTerminal().evaluate(readQuestion)
  }

  /** A failure tells what stands there instead. */
  async #wait(isReached: () => Promise<boolean>, expected: string): Promise<void> {
    await waitFor(isReached, PATIENCE_MS).catch(async () => {
      throw new Error(`${expected}; there is ${await this.#read()}:\n${await this.getTerminal().text()}`)
    })
  }

  async #readSettled(): Promise<string> {
    let here = ''
    await this.#wait(async () => {
      const before = here
      here = await this.#read()
      if (here !== '' && here === before) return true
      await sleep(SEEING_MS)
      return false
    }, 'something is asked')
    return here
  }

  /** All that a touch could change. */
  async #readAll() {
    const terminal = this.getTerminal()
    const slices = ['HelperValueGetter', 'HelperDialog', 'HelperAskPermission'] as const
    const sale = Object.entries(await terminal.state('SceneSale')).filter(([name]) => !FOLLOWED.test(name))
    return [Object.fromEntries(sale), ...(await Promise.all(slices.map(slice => terminal.state(slice))))]
  }
}
