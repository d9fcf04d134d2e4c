import type { AppThunk } from '@/core/store'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

/** What was chosen since the first choice began to wait for its turn. */
const getChosen = defineSaleMemory(() => new Set<number | null>())

/**
 * Pays with the method at the index, or with the highlighted one. Its promotions take a moment: a second choice
 * meanwhile would apply them twice, so it does nothing. Who changes his mind before the first one's turn chooses anew.
 */
export function choosePaymentMethod(index: number | null = null): AppThunk<Promise<void>> {
  const choose: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const { saleStatus, selectedPaymentMethodIndex } = getState().SceneSale
    if (saleStatus !== STATUS_WAITING_PAYMENT_METHOD) return
    if (getChosen(getState).size > 1) {
      dispatch(updateSaleReducer({ interactiveError: 'Escolha de novo a forma de pagamento.' }))
      return
    }
    await dispatch(selectPaymentMethod(index ?? selectedPaymentMethodIndex ?? 0))
  }
  return async (dispatch, getState) => {
    const chosen = getChosen(getState)
    chosen.add(index)
    await dispatch(runSaleCommand(choose, { joinAs: 'choosePaymentMethod' })).finally(() => chosen.clear())
  }
}
