import type { AppThunk } from '@/core/store'
import type { DocumentRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import { RETURNTYPE_CASH } from '@/type/sale'
import { recordCashRefund } from './cashRefunds'

type FinishedSale = Pick<SceneSaleState, 'returnType' | 'exchangeVoucherCashRefundList'>

/** Books the cash that left the drawer with a finished return or with the rest of a voucher. */
export function settleCashRefunds(
  { returnType, exchangeVoucherCashRefundList }: FinishedSale,
  document: DocumentRecord,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!getState().HelperSettings.cashier.active) return
    if (returnType === RETURNTYPE_CASH) {
      await dispatch(recordCashRefund(document.total_document, document.document_number))
    }
    for (const { amount, documentNumber } of exchangeVoucherCashRefundList) {
      await dispatch(recordCashRefund(amount, documentNumber))
    }
  }
}
