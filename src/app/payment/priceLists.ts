import type { AppThunk } from '@/core'
import { db } from '@/helper/Database'
import { sleep } from '@/helper/Function'
import { selectCategory, updateSaleReducer } from '@/sale/engine'
import type { PriceListRecord, ProductRecord } from '@/type/database'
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

type PriceListContinuation = (priceList: PriceListRecord) => unknown

/** What waits for the operator's choice; the chooser opens a moment after the question. */
let continuation: PriceListContinuation | null = null
const OPENING_DELAY_MS = 250

/** Asks for the price list of the sale and goes on with the one chosen. Ends when the chooser is open. */
export function askPriceList(onSelected: PriceListContinuation): AppThunk<Promise<void>> {
  return async dispatch => {
    continuation = onSelected
    await sleep(OPENING_DELAY_MS)
    dispatch(updateSaleReducer({ saleStatus: 'STATUS_SELECTING_PRICE_LIST' }))
  }
}

export function selectPriceList(priceList: PriceListRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(updateSaleReducer({ selectedPriceList: priceList }))
    const { HelperSettings, SceneSale } = getState()
    // The buttons of an open category show the prices of the list.
    if (HelperSettings.general.saleModel === 'SALEMODEL_CATEGORIZED' && SceneSale.selectedCategory) {
      await dispatch(selectCategory(SceneSale.selectedCategory))
    }
    const goOn = continuation
    continuation = null
    await goOn?.(priceList)
  }
}
