import { measureCardSale } from './measureCardSale'
import { measureCashier } from './measureCashier'
import { measureLargeShop } from './measureLargeShop'
import { measurePowerCuts } from './measurePowerCuts'
import { measurePriceCheckers } from './measurePriceCheckers'
import { measureSettings } from './measureSettings'
import type { Figure } from './statistics'

/** Measures, and tells its figures as they come. */
export type BenchPart = (tell: (figures: Figure[]) => void) => Promise<void>

/** The parts of `npm run bench`, by the name that runs one alone. */
export const BENCH_PARTS: Record<string, BenchPart> = {
  cashier: measureCashier,
  'large-shop': tell => measureLargeShop(100_000, tell),
  'price-checkers': tell => measurePriceCheckers(100_000, tell),
  'card-sale': async tell => tell(await measureCardSale()),
  'power-cuts': async tell => tell([await measurePowerCuts()]),
  settings: async tell => tell(await measureSettings()),
}
