import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { parseJson } from '@/helper/Function/json'
import { reportCaughtError, reportError } from '@/helper/Function/report/reportError'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { calculateSaleTotals } from '@/sale/totals/calculateSaleTotals'
import type { TefConfirmationFilter } from '@/tef/pendingTransactions'
import type { SalePayment } from '@/type/SalePayment'
import type { SceneSaleState } from '@/type/SceneSale'
import { OPERATION_SALE, STATUS_WAITING_PAYMENT_METHOD } from '@/type/sale'
import { findRegisteredTefPayment } from './findRegisteredTefPayment'

/**
 * At start-up: tells the open SiTef transaction that pays a registered sale, which is confirmed, from the others, which
 * are undone. Null when there is none to confirm.
 */
export async function getSiTefBootConfirmationFilter(): Promise<TefConfirmationFilter | null> {
  // Read at once: the caller clears the second record while this looks into the database.
  const sale = parseJson<Partial<SceneSaleState>>(storage.getItem('lastSceneSaleState'))
  const coupon = parseJson<{ CupomFiscal?: unknown }>(storage.getItem('sitef_dadosTransacao'))?.CupomFiscal
  try {
    if (sale?.operation !== OPERATION_SALE || !coupon) return null
    const ignoreDocument = sale.budgetOringinId ?? null
    const registered = await findRegisteredTefPayment(sale.paymentList ?? [], { ignoreDocument })
    return registered ? transaction => String(transaction.CupomFiscal) === String(coupon) : null
  } catch (error) {
    reportCaughtError('medium', 'tef-boot-confirmation', getErrorMessage(error), error)
    return null
  }
}

const numberOf = ({ card_nsu }: { card_nsu?: string | null }) => String(card_nsu ?? '').trim()

/**
 * Takes the charges that SiTef undid out of the sale; true when there were some. With `undone`, only those: a charge of
 * another fiscal record is paid and stays. A Pix without a number can't be told apart and goes with the others.
 */
export function discardSiTefRolledBackPayments(
  when = 'ao abrir o PDV',
  undone: readonly { card_nsu?: string | null }[] | null = null,
): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { paymentList } = getState().SceneSale
    const undoneNumbers = new Set(undone?.map(numberOf))
    const isUndone = (payment: SalePayment) => {
      if (payment.tefmodel !== 'sitef' || undone?.length === 0) return false
      if (!numberOf(payment)) return payment.type === 'pix'
      return undone === null || undoneNumbers.has(numberOf(payment))
    }
    const removed = paymentList.filter(isUndone)
    if (removed.length === 0) return false

    const numbers = removed.map(payment => payment.card_nsu || '-').join(',')
    reportError(
      'low',
      'tef-rollback-discard',
      `Pagamentos TEF desfeitos pelo SiTef ${when} foram removidos da venda em tela. NSU=${numbers}`,
    )
    dispatch(updateSaleReducer({ paymentList: paymentList.filter(payment => !isUndone(payment)) }))
    await dispatch(calculateSaleTotals())
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PAYMENT_METHOD }))
    return true
  }
}
