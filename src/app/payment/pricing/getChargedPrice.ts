import type { AppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import type { ProductRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { SALEMODEL_SELFCHECKOUT } from '@/type/sale'
import { getLowestPrice, getSalePriceListIds } from './priceLists'

/**
 * Which price wins, from the first to the last that may change it:
 *
 * - `getChargedPrice`: the list chosen for the sale, else the lowest that its customer may have
 * - `takesSpecialPrice`: a price that was typed, a combo's, a pizza's and a service order's stay as they are
 * - `computeWholesalePrices`: of all others the VIP or the wholesale price, whichever is lower
 * - `applyPromotions`: at the payment, on what is at no VIP or Verantis price
 *
 * What a customer reads before that is `getOfferedPrice`.
 */

/** The operator chooses the list of each sale. A guest would choose what he pays. */
export const isPriceListAsked = ({ pricelist, general }: HelperSettings) =>
  pricelist.active && pricelist.askPriceListEverySale && general.saleModel !== SALEMODEL_SELFCHECKOUT

/** The unit price with which a product enters this sale, and which it keeps whatever is downloaded later; null when it has none. */
export async function getChargedPrice(
  { SceneSale }: Pick<AppState, 'SceneSale'>,
  product: ProductRecord,
): Promise<number | null> {
  const { selectedPriceList } = SceneSale
  if (!selectedPriceList) return getLowestPrice(product, getSalePriceListIds(SceneSale))
  const key = [selectedPriceList.idpricelist, product.idproduct]
  const row = await db.pricelistproduct.where('[idpricelist+idproduct]').equals(key).first()
  // Whoever gets no price in the list pays the catalogue's: a 0 would give the product away.
  return getLowestPrice({ ...product, price: parsePositiveNumber(row?.price) ?? product.price })
}
