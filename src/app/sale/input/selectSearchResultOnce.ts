import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { isAlwaysAskQuantity } from '@/sale/item/isAlwaysAskQuantity'
import { selectProduct } from '@/sale/item/selectProduct'
import type { ProductRecord } from '@/type/database'

/** The product chosen in the search that is on its way into the sale: a second Enter must not add it again. */
const chosen = { isBeingAdded: false }

export function isSearchResultBeingAdded(): boolean {
  return chosen.isBeingAdded
}

export function selectSearchResultOnce(product: ProductRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (chosen.isBeingAdded) return
    chosen.isBeingAdded = true
    try {
      await dispatch(selectProduct(product, null, isAlwaysAskQuantity(getState())))
    } catch (error) {
      const id = product.idproduct ?? 'sem id'
      reportError(
        'medium',
        'terminal-sale-search',
        `Falha ao lancar o produto escolhido na pesquisa: ${getErrorMessage(error)} (idproduct ${id})`,
        { stacktrace: error instanceof Error ? error.stack : undefined },
      )
    } finally {
      chosen.isBeingAdded = false
    }
  }
}
