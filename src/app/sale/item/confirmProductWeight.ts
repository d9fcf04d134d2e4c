/*
 * Checks the productQuantity typed for a product being entered, marks it as informed and hands
 * over to confirmProduct. Weight and quantity entry share this path and differ only in their
 * messages.
 */
import type { AppThunk } from '@/core/store'
import { parseNumber } from '@/helper/Function/numbers'
import { isValidItemQuantity } from '@/payment/pricing/itemLimits'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { confirmProduct } from './confirmProduct'

/** Takes the weight typed for the product being entered. */
export function confirmProductWeight(done?: () => unknown): AppThunk<Promise<void>> {
  return confirmTypedQuantity('Informe o peso do produto', 'Peso inválido para o produto', done)
}

/** Nothing typed is a question, a number that cannot be sold is a mistake. */
export function confirmTypedQuantity(
  missingMessage: string,
  invalidMessage: string,
  done?: () => unknown,
): AppThunk<Promise<void>> {
  const answer: AppThunk<Promise<void>> = async (dispatch, getState) => {
    // A null from the parser becomes 0, so it gets the same message as a typed 0 or a negative
    // number.
    const quantity = parseNumber(getState().SceneSale.productQuantity) ?? 0
    if (quantity <= 0 || !isValidItemQuantity(quantity)) {
      dispatch(updateSaleReducer({ interactiveError: quantity <= 0 ? missingMessage : invalidMessage }))
      return
    }
    // Called only for an accepted quantity, and before confirmProduct, so it does not tell the
    // caller that the product has entered the sale.
    done?.()
    dispatch(updateSaleReducer({ productQuantityInformed: true }))
    await dispatch(confirmProduct())
  }
  return runSaleCommand(answer, { joinAs: 'confirmTypedQuantity' })
}
