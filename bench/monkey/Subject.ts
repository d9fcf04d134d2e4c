import type { SaleStatus } from '../../src/app/type/sale'
import type { TerminalOptions } from '../../test/terminal'
import type { Dice, Weighted } from './Dice'
import type { Monkey } from './Monkey'
import type { View } from './readView'

/** One thing that the cashier does, and how the trail tells it. */
export type Move = {
  told: string
  play: (monkey: Monkey) => Promise<unknown>
  /** It serves a guest from beginning to end: the next one finds the same screen. */
  serves?: true
}

export type Moves = (view: View) => Weighted<Move>[]

/** What one subject of the shop adds to the game. Everything is optional. */
export interface Subject {
  /** Settings and records of this seed's store. */
  store?: Pick<TerminalOptions, 'settings' | 'records' | 'card'>
  /** How a cashier who means it goes on from a status; the answers of all subjects are drawn from together. */
  answers?: { [Status in SaleStatus]?: Moves }
  /** The next step on the shortest way to a paid sale: the longer the customer waits, the more the cashier keeps to it. */
  sells?: (view: View) => Move | undefined
  /** What may happen at any moment. */
  mischief?: Moves
  /** How a calm person leaves a status where Escape and Enter don't, in the order in which he tries. */
  waysOut?: { [Status in SaleStatus]?: (view: View) => (Move | undefined)[] }
  /** Sees every screen that the cashier sees. */
  watch?: (view: View) => void
  /** Called before the plug is pulled; what it answers, when the terminal is up again. */
  aroundPowerCut?: (monkey: Monkey) => () => void
  /** The invariant, looked at with no sale open and everything sent. Answers what is wrong, in words. */
  check?: (monkey: Monkey) => Promise<string[]>
}

/** Null where the subject has no part in this sale model. */
export type CreateSubject = (dice: Dice, saleModel: string) => Subject | null
