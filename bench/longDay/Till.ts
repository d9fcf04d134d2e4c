import type { Terminal } from '../../test/terminal'
import type { Dice } from '../monkey/Dice'
import type { Shop } from './shops'
import type { Method, Tally } from './Tally'

/** One checkout of the long day. Each has its own dice, so a seed repeats whichever of the two is quicker. */
export type Till = {
  name: string
  shop: Shop
  terminal: Terminal
  dice: Dice
  tally: Tally
  /** The methods that its TEF client charges. */
  cards: readonly Method[]
  /** NSUs of the charges that the terminal told its operator to look into, after a power cut. */
  pendingCards: Set<string>
  /** How often each thing happened today, in the whole store. */
  count: (event: DayEvent) => void
}

export const DAY_EVENTS = [
  'vendas',
  'com promoção',
  'do clube',
  'com cartão',
  'com Pix',
  'com vale-troca',
  'comandas',
  'pedidos',
  'devoluções',
  'cancelamentos',
  'sangrias',
  'reforços',
  'quedas da rede',
  'respostas perdidas',
  'quedas de energia',
] as const
export type DayEvent = (typeof DAY_EVENTS)[number]
