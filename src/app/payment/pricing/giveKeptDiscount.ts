import type { AppThunk } from '@/core/store'
import { sumOf } from '@/helper/Function/lists'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { toCents } from '@/sale/totals/splitCents'
import { applyDocumentDiscount } from './applyDocumentDiscount'
import type { KeptDiscountSource } from './keptDiscounts'

/**
 * Takes an amount off the sale, or off the given products, in the name of a source that keeps it. Answers what was given, in
 * reais: the lines may bear less.
 */
export function giveKeptDiscount(
  source: KeptDiscountSource,
  value: number,
  idproducts: readonly string[] = [],
): AppThunk<Promise<number>> {
  return async (dispatch, getState) => {
    const before = getState().SceneSale.productList
    await dispatch(applyDocumentDiscount(value, true, true, idproducts))
    const { productList } = getState().SceneSale
    const given = productList.map(
      (line, index) => toCents(line.total_discount) - toCents(before[index]?.total_discount),
    )
    dispatch(
      updateSaleReducer({
        productList: productList.map((line, index) => {
          const cents = given[index]
          return cents ? { ...line, [source]: (toCents(line[source]) + cents) / 100 } : line
        }),
      }),
    )
    return sumOf(given) / 100
  }
}
