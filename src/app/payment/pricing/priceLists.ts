import { db } from '@/helper/Database/database'
import type { ProductRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'

/** The price lists open to the sale's customer. */
export function getSalePriceListIds({
  availablePriceListIds,
  customerPriceListId,
}: Pick<SceneSaleState, 'availablePriceListIds' | 'customerPriceListId'>): string[] {
  if (!customerPriceListId || availablePriceListIds.includes(customerPriceListId)) return availablePriceListIds
  return [...availablePriceListIds, customerPriceListId]
}

/** The lowest of the product's own price and its prices in the lists; null when it has none above 0. */
export async function getLowestPrice(
  product: Pick<ProductRecord, 'idproduct' | 'price'>,
  priceListIds: readonly string[] = [],
): Promise<number | null> {
  const keys = priceListIds.map(idpricelist => [idpricelist, product.idproduct])
  const rows = keys.length ? await db.pricelistproduct.where('[idpricelist+idproduct]').anyOf(keys).toArray() : []
  const prices = [product, ...rows].map(({ price }) => Number(price)).filter(price => price > 0)
  return prices.length ? Math.min(...prices) : null
}

/** The price list that a customer's record names, while the customer is active. */
export function getCustomerPriceListId(customer: PriceListHolder | null | undefined): string | null {
  return customer?.status === 'active' && customer.idpricelist ? String(customer.idpricelist) : null
}

/** What a customer's record says about prices. */
export interface PriceListHolder {
  status?: unknown
  idpricelist?: unknown
}
