import type { AppState } from '@/core/store'
import { SALEMODEL_TRADITIONAL } from '@/type/sale'

/** The traditional counter may ask the quantity of every unit product. */
export function isAlwaysAskQuantity({ HelperSettings }: Pick<AppState, 'HelperSettings'>): boolean {
  const { saleModel, alwaysAskQuantity } = HelperSettings.general
  return saleModel === SALEMODEL_TRADITIONAL && alwaysAskQuantity
}
