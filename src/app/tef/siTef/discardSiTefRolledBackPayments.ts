import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { reportError } from '@/helper/Function/report/reportError'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { SalePayment } from '@/type/SalePayment'
import { STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import type { SiTefCharge } from './fiscalRecords'

const numberOf = ({ card_nsu }: { card_nsu?: string | null }) => String(card_nsu ?? '').trim()

/**
 * Takes the charges that SiTef undid out of the sale; true when there were some. A charge of another fiscal record
 * is paid and stays.
 */
export function discardSiTefRolledBackPayments(
  when: string,
  undone: readonly { card_nsu?: string | null }[],
): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { paymentList } = getState().SceneSale
    const undoneNumbers = new Set(undone.map(numberOf))
    const isUndone = (payment: SalePayment) =>
      payment.tefmodel === 'sitef' &&
      undoneNumbers.has(numberOf(payment)) &&
      (numberOf(payment) !== '' || payment.type === 'pix')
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
