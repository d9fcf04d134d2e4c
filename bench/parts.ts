/*
 * Gathers the measurements of the bench under one name each and gives them all the same shape.
 * Some take the callback themselves and report while they run; the others return their figures,
 * and a small wrapper awaits these and tells them in one go. The size of the catalogue is read
 * once, when the module loads, and is shared by the parts that need a large shop.
 */
import { measureLongDay } from './longDay/measureLongDay'
import { measureCardSale } from './measureCardSale'
import { measureCashier } from './measureCashier'
import { measureDownload } from './measureDownload'
import { measureGuestScreens } from './measureGuestScreens'
import { measureLargeShop } from './measureLargeShop'
import { measureScanBesideOrders } from './measureMarketplaces'
import { measurePayment } from './measurePayment'
import { measurePowerCuts } from './measurePowerCuts'
import { measurePreSaleManager } from './measurePreSaleManager'
import { measurePriceCheckers } from './measurePriceCheckers'
import { measurePromotions } from './measurePromotions'
import { measureSearch } from './measureSearch'
import { measureSettings } from './measureSettings'
import type { Figure } from './statistics'

/** Measures, and tells its figures as they come. */
export type BenchPart = (tell: (figures: Figure[]) => void) => Promise<void>

/** The size of the large catalogue; a smaller one gives a quicker look. */
const PRODUCTS = Number(process.env.BENCH_PRODUCTS) || 100_000

/** The parts of `npm run bench`, by the name that runs one alone. */
export const BENCH_PARTS: Record<string, BenchPart> = {
  cashier: measureCashier,
  guest: measureGuestScreens,
  // BENCH_PRODUCTS left out, zero or not a number gives 100000 products here, since each of these
  // falls through to the default.
  download: tell => measureDownload(PRODUCTS, tell),
  search: tell => measureSearch(PRODUCTS, tell),
  'large-shop': tell => measureLargeShop(PRODUCTS, tell),
  // Nothing is told until the whole measurement is done, and nothing at all if it throws. Parts
  // that return a single figure wrap it in a list, because the callback takes lists.
  payment: async tell => tell(await measurePayment()),
  'price-checkers': tell => measurePriceCheckers(PRODUCTS, tell),
  'card-sale': async tell => tell(await measureCardSale()),
  'power-cuts': async tell => tell([await measurePowerCuts()]),
  'scan-beside-orders': async tell => tell(await measureScanBesideOrders(PRODUCTS)),
  comandas: async tell => tell(await measurePreSaleManager()),
  promotions: async tell => tell(await measurePromotions()),
  settings: async tell => tell(await measureSettings()),
  'long-day': async tell => tell([await measureLongDay()]),
}
