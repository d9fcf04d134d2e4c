/*
 * Hands the chosen product to selectProduct within a sale command and catches what fails there, so
 * a failure ends in an error report and the command itself still completes.
 */
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { isAlwaysAskQuantity } from '@/sale/item/isAlwaysAskQuantity'
import { selectProduct } from '@/sale/item/selectProduct'
import type { ProductRecord } from '@/type/database'

/** Adds the product chosen in the search; a second Enter on its way into the sale does not add it again. */
export function selectSearchResultOnce(product: ProductRecord): AppThunk<Promise<void>> {
  const select: AppThunk<Promise<void>> = async (dispatch, getState) => {
    try {
      // Without the await, a rejection of selectProduct would pass by the catch below.
      await dispatch(selectProduct(product, null, isAlwaysAskQuantity(getState())))
    } catch (error) {
      const id = product.idproduct ?? 'sem id'
      // A thrown value that is no Error is reported too, only without a stack trace.
      reportError(
        'medium',
        'terminal-sale-search',
        `Falha ao lancar o produto escolhido na pesquisa: ${getErrorMessage(error)} (idproduct ${id})`,
        { stacktrace: error instanceof Error ? error.stack : undefined },
      )
    }
  }
  // The name in joinAs is the only guard here against a second Enter; this function itself
  // remembers no running selection.
  return runSaleCommand(select, { joinAs: 'selectSearchResult' })
}
