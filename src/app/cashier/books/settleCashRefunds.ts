/** The cash that leaves the drawer with a sale: a return paid out in cash, the rest of a voucher or of a deposit. */

import type { AppState, AppThunk } from '@/core/store'
import type { CashierControlMovementRecord, DocumentRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import { RETURNTYPE_CASH } from '@/type/sale'
import { buildCashRefund, getRefundId, recordCashRefund } from './cashRefunds'
import { buildDepositSurplusMovements, settleDepositSurplusRefunds } from './depositSurplus'

type FinishedSale = Pick<SceneSaleState, 'returnType' | 'exchangeVoucherCashRefundList' | 'customerOrderRefundList'>
type Settings = Pick<AppState, 'HelperSettings'>

function listRefunds({ HelperSettings }: Settings, sale: FinishedSale, document: DocumentRecord) {
  if (!HelperSettings.cashier.active) return []
  const ofReturn = { amount: document.total_document, documentNumber: document.document_number }
  const refunds = [...(sale.returnType === RETURNTYPE_CASH ? [ofReturn] : []), ...sale.exchangeVoucherCashRefundList]
  return refunds.map((refund, index) => ({ ...refund, id: getRefundId(document.iddocument, index) }))
}

/** The movements to store with the document. Those that name its number wait for the transaction that gives it one. */
export async function buildSaleCashRefunds(
  state: Settings,
  sale: FinishedSale,
  document: DocumentRecord,
): Promise<CashierControlMovementRecord[]> {
  const surpluses = await buildDepositSurplusMovements(state, sale.customerOrderRefundList)
  if (!document.document_number) return surpluses
  const refunds = listRefunds(state, sale, document)
  const movements = await Promise.all(
    refunds.map(row => buildCashRefund(state, row.amount, row.documentNumber, row.id)),
  )
  return [...surpluses, ...movements.filter(movement => movement !== null)]
}

/** Opens the drawer and prints the receipts once the sale's questions are answered; books a refund that is still missing. */
export function settleCashRefunds(sale: FinishedSale, document: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    for (const { amount, documentNumber, id } of listRefunds(getState(), sale, document)) {
      await dispatch(recordCashRefund(amount, documentNumber, id))
    }
    await dispatch(settleDepositSurplusRefunds(sale.customerOrderRefundList))
  }
}
