import type { CreateSubject } from '../Subject'
import { COUNTERS } from './counter'

/** Settings that open something by itself, several of them together: a hand that types on may lose nothing to it. */
export const surprises: CreateSubject = (dice, saleModel) => {
  if (!COUNTERS.includes(saleModel) || dice.chance(0.4)) return null
  const hasFullDrawer = dice.chance(0.4)
  return {
    store: {
      settings: {
        cashier: hasFullDrawer ? { maxCashForBleed: 50, blockOnBleedLimit: false } : {},
        general: {
          ...dice.switches(0.2, 'activeSellerControl'),
          promotionMissingAlertQuantity: dice.pick([0, 0, 2]),
        },
        presale: dice.chance(0.3) ? { active: true, generatePreSaleOnFinalizeSale: true } : {},
        pricelist: dice.switches(0.2, 'active', 'askPriceListEverySale'),
        printer: dice.switches(0.2, 'askBeforePrinting'),
      },
    },
  }
}
