import type { Terminal } from '../../test/terminal'
import type { Dice } from './Dice'
import { describeView, readView, type View } from './readView'
import type { Move, Subject } from './Subject'

/** No operator should ever read one of these, on screen or on paper. */
export const GARBAGE = /\b(undefined|NaN|null|Infinity|Invalid Date)\b|\[object/
const PROGRAMMING_ERROR =
  /(Type|Reference|Range|Syntax|Data|Constraint)Error|Cannot (read|set|destructure|access)|is not (a function|defined|iterable)|Minified React|Maximum (call|update)|não gravado\./
const TOLD_STEPS = 25
const SOLD = /finalizad[oa] com sucesso/i
/** So many moves without a sale, and the cashier hardly thinks of anything else. */
const PATIENCE = 15

/** The cashier's eyes and hands, and the trail of what they did. */
export class Monkey {
  readonly faults = new Set<string>()
  readonly trail: string[] = []
  readonly #startedAt = performance.now()
  #movesSinceSale = 0
  #soldBefore: string | null = ''

  constructor(
    readonly terminal: Terminal,
    readonly dice: Dice,
    readonly subjects: readonly Subject[],
    readonly operator: string,
  ) {}

  /** Hears the page's failures; each start has a new page. */
  listen(): void {
    this.terminal.page.on('pageerror', error => this.complain(`Erro não tratado: ${String(error).slice(0, 300)}`))
    this.terminal.page.on('console', message => {
      if (PROGRAMMING_ERROR.test(message.text())) this.complain(`No registro: ${message.text().slice(0, 300)}`)
    })
  }

  async look(): Promise<View> {
    const view = await this.terminal.evaluate(readView)
    const garbage = view.text.split('\n').find(line => GARBAGE.test(line))
    if (garbage) this.complain(`Na tela: "${garbage.slice(0, 120)}"`)
    for (const subject of this.subjects) subject.watch?.(view)
    if (SOLD.test(view.text) && view.saleKey !== this.#soldBefore) {
      this.#soldBefore = view.saleKey
      this.#movesSinceSale = 0
    }
    return view
  }

  /** Whether the customer has waited long enough. */
  wantsToSell(): boolean {
    return this.dice.chance(Math.min(0.9, this.#movesSinceSale / PATIENCE))
  }

  async play(move: Move, view: View): Promise<void> {
    this.#movesSinceSale += 1
    const seconds = ((performance.now() - this.#startedAt) / 1000).toFixed(2)
    this.trail.push(`${seconds} ${move.told}  ← ${describeView(view)}`)
    await move.play(this)
  }

  /** Tells a fault once, with the steps that led to it. */
  complain(fault: string): void {
    if (this.faults.has(fault)) return
    this.faults.add(fault)
    console.log([`✗ ${fault}`, ...this.trail.slice(-TOLD_STEPS)].join('\n    '))
  }
}
