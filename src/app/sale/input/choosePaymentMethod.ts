import { hasHandRested } from '@/core/keyboard/keyRoad'
import type { AppThunk } from '@/core/store'
import { sleep } from '@/helper/Function/sleep'
import { isOperatorAsked } from '@/payment/club/mercafacil/showClubMessage'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

/** No finger touches twice in less. */
const NEXT_TOUCH_MS = 120
/** No amount takes longer: who still touches is impatient. */
const LONGEST_AMOUNT_MS = 2000
const LOOK_AGAIN_MS = 50

/** What was chosen since the first choice began to wait for its turn. */
const getChosen = defineSaleMemory(() => new Set<number | null>())

/**
 * Pays with the method at the index, or with the highlighted one. Its promotions take a moment: a second choice
 * meanwhile would apply them twice, so it does nothing. Who changes his mind before the first one's turn chooses anew.
 */
export function choosePaymentMethod(index: number | null = null): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const chosen = getChosen(getState)
    chosen.add(index)
    const chosenAt = performance.now()
    const choose: AppThunk<Promise<void>> = async dispatch => {
      const turnAt = performance.now()
      const isLate = turnAt - chosenAt > NEXT_TOUCH_MS
      // A finger that types the amount by heart has begun without its keypad: the rest of it would be another amount.
      const isTyping = () => !hasHandRested() && performance.now() - turnAt < LONGEST_AMOUNT_MS
      while (isLate && isTyping()) await sleep(LOOK_AGAIN_MS)
      // By now the club may ask something, and the amount would take the place of that.
      if (isLate && (dispatch(isSaleOver()) || isOperatorAsked(getState()))) return
      const { saleStatus, selectedPaymentMethodIndex } = getState().SceneSale
      if (saleStatus !== STATUS_WAITING_PAYMENT_METHOD) return
      if (chosen.size > 1) {
        dispatch(updateSaleReducer({ interactiveError: 'Escolha de novo a forma de pagamento.' }))
        return
      }
      await dispatch(selectPaymentMethod(index ?? selectedPaymentMethodIndex ?? 0))
    }
    await dispatch(runSaleCommand(choose, { joinAs: 'choosePaymentMethod' })).finally(() => chosen.clear())
  }
}
