/** Small rules over settings and Portal fields that tell presales and service orders apart. */

import { isPaidOperation } from '@/sale/state/salePredicates'
import type { HelperSettings } from '@/type/HelperSettings'
import { PRESALETYPE_DELIVERY, type PreSaleType, type SaleOperation } from '@/type/sale'

/** The sale's surcharge is the fee for bringing it to the customer. */
export function isDeliveryFeeMode(
  { delivery }: Pick<HelperSettings, 'delivery'>,
  preSaleType: PreSaleType | null,
): boolean {
  return preSaleType === PRESALETYPE_DELIVERY && delivery.feeActive
}

export function serviceOrderAllowedInOperation(
  { budget }: Pick<HelperSettings, 'budget'>,
  operation: SaleOperation,
): boolean {
  return isPaidOperation({ budget }, { operation })
}

/** Some of what is sold here is made in a kitchen, which gets its orders on paper. */
export function sendsToKitchen({ presale, delivery }: Pick<HelperSettings, 'presale' | 'delivery'>): boolean {
  const hasOrders = presale.active || delivery.active
  return Boolean(presale.generatePreSaleOnFinalizeSale || (hasOrders && presale.printProductionPlace))
}

/** A yes in any of the ways in which the Portal writes it. */
export function parsePortalFlag(value: unknown): boolean {
  return [true, 't', 'true', 1, '1'].some(yes => yes === value)
}

/** The same for the fields in which the Portal also writes "S". */
export function parseYesFlag(value: unknown): boolean {
  return value === 'S' || parsePortalFlag(value)
}
