import { hasHandRested } from '@/core/keyboard/keyRoad'
import type { AppThunk } from '@/core/store'
import { sleep } from '@/helper/Function/sleep'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { getSaleCommandsEnd, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'

/** A finger rests on the glass so long, and its click comes after that. */
const TOUCH_MS = 120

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
    const hasToWait = getSaleCommandsEnd(getState) !== null
    const choose: AppThunk<Promise<void>> = async dispatch => {
      if (hasToWait) await sleep(TOUCH_MS)
      const { HelperValueGetter, SceneSale } = getState()
      // The club may ask for the customer by now: the amount would take the place of that.
      if (SceneSale.saleStatus !== STATUS_WAITING_PAYMENT_METHOD || HelperValueGetter.visible) return
      if (chosen.size === 1) {
        await dispatch(selectPaymentMethod(index ?? SceneSale.selectedPaymentMethodIndex ?? 0))
        return
      }
      // A finger that types an amount by heart would close the message unread, and choose again.
      while (!hasHandRested()) await sleep(TOUCH_MS)
      dispatch(updateSaleReducer({ interactiveError: 'Escolha de novo a forma de pagamento.' }))
    }
    await dispatch(runSaleCommand(choose, { joinAs: 'choosePaymentMethod' })).finally(() => chosen.clear())
  }
}
