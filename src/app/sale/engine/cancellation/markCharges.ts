/*
 * Writes one reversal mark onto chosen payments of the open sale: a list of charges is turned into
 * a predicate, and the thunk applies that predicate to the payment list as it stands when
 * dispatched.
 */
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { isTefPayment } from '@/tef/tefPayments'
import { isSameCharge } from '@/type/CardCharge'
import type { SalePayment, TefReversal } from '@/type/SalePayment'

/** Notes in the open sale what became of these charges, so that no retry reverses one twice. */
export function markCharges(charges: readonly SalePayment[], tef_reversal: TefReversal | null): AppThunk<void> {
  const isMeant = (payment: SalePayment) =>
    isTefPayment(payment) && charges.some(charge => isSameCharge(charge, payment))
  return markPayments(isMeant, tef_reversal)
}

export function markPayments(
  isMeant: (payment: SalePayment) => boolean,
  tef_reversal: TefReversal | null,
): AppThunk<void> {
  return (dispatch, getState) => {
    const { paymentList } = getState().SceneSale
    // Without a match no update is dispatched; a null mark takes an earlier one away.
    if (!paymentList.some(isMeant)) return
    dispatch(
      updateSaleReducer({
        paymentList: paymentList.map(payment => (isMeant(payment) ? { ...payment, tef_reversal } : payment)),
      }),
    )
  }
}
