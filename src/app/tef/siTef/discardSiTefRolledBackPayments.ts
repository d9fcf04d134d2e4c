import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { reportError } from '@/helper/Function/report/reportError'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { type CardCharge, isSameCharge } from '@/type/CardCharge'
import type { SalePayment } from '@/type/SalePayment'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import type { SiTefCharge } from './fiscalRecords'

/**
 * Takes the charges that SiTef undid out of the sale; true when there were some. A charge of another fiscal record
 * is paid and stays.
 */
export function discardSiTefRolledBackPayments(
  when: string,
  undone: readonly CardCharge[],
): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { paymentList } = getState().SceneSale
    const isUndone = (payment: SalePayment) => undone.some(charge => isSameCharge(charge, payment))
    const removed = paymentList.filter(isUndone)
    if (removed.length === 0) return false

    const numbers = removed.map(payment => payment.card_nsu || '-').join(',')
    reportError(
      'low',
      'tef-rollback-discard',
      `Pagamentos TEF desfeitos pelo SiTef ${when} foram removidos da venda em tela. NSU=${numbers}`,
    )
    dispatch(updateSaleReducer({ paymentList: paymentList.filter(payment => !isUndone(payment)) }))
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }))
    return true
  }
}

/** Cards that were undone unasked leave the sale, and the operator hears of it; true when the sale had some. */
export function tellUndoneCharges(when: string, undone: readonly SiTefCharge[]): AppThunk<Promise<boolean>> {
  return async dispatch => {
    if (!(await dispatch(discardSiTefRolledBackPayments(when, undone)))) return false
    const text =
      '<b>Atenção:</b> os outros cartões já lançados nesta venda também foram desfeitos pelo TEF e precisam ser passados de novo.'
    dispatch(dialogShow({ title: 'Pagamento desfeito', text }))
    return true
  }
}
