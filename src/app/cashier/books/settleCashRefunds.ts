/** The cash that leaves the drawer with a sale: a return paid out in cash, the rest of a voucher or of a deposit. */

import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { formatMoney } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import type { CashierControlMovementRecord, DocumentRecord } from '@/type/database'
import type { DepositRefund } from '@/type/orders'
import type { SceneSaleState } from '@/type/SceneSale'
import { RETURNTYPE_CASH } from '@/type/sale'
import { buildCashRefund, type CashRefund, describeRefund, getRefundId, handOverCash } from './cashRefunds'

type FinishedSale = Pick<SceneSaleState, 'returnType' | 'exchangeVoucherCashRefundList' | 'customerOrderRefundList'>
type Settings = Pick<AppState, 'HelperSettings'>
type SaleRefund = CashRefund & { deposit?: DepositRefund }

/**
 * Runs twice for one sale, first to store the movements and then to settle them, so the same sale
 * and document must give the same ids both times. Only refunds of a customer order carry
 * `deposit`, and `settleCashRefunds` tells the two kinds apart by it.
 */
function listRefunds({ HelperSettings }: Settings, sale: FinishedSale, document: DocumentRecord): SaleRefund[] {
  // While the cashier is inactive the list is empty, so nothing is stored and nothing is handed
  // over.
  if (!HelperSettings.cashier.active) return []
  const ofReturn = { amount: document.total_document, documentNumber: document.document_number }
  const ofDocuments = [
    ...(sale.returnType === RETURNTYPE_CASH ? [ofReturn] : []),
    ...sale.exchangeVoucherCashRefundList,
  ]
  // The id of a document refund depends on its position. With a return paid in cash, the return
  // takes index 0 and the vouchers start at 1; without it they start at 0. Changing the order
  // between storing and settling would look up the wrong movement.
  return [
    ...ofDocuments.map(({ amount, documentNumber }, index) => ({
      id: getRefundId(document.iddocument, index),
      amount,
      description: describeRefund(documentNumber),
    })),
    ...sale.customerOrderRefundList.map(deposit => ({
      id: deposit.reference,
      amount: deposit.amount,
      description: `Devolução de sinal da encomenda ${deposit.code}`,
      deposit,
    })),
  ]
}

/** The movements to store in the transaction that gives the document its number, which some of them name. */
export async function buildSaleCashRefunds(
  state: Settings,
  sale: FinishedSale,
  document: DocumentRecord,
): Promise<CashierControlMovementRecord[]> {
  // Without a number no refund is booked at all, not even those of orders, whose description does
  // not need it.
  if (!document.document_number) return []
  const movements = await Promise.all(listRefunds(state, sale, document).map(refund => buildCashRefund(state, refund)))
  // `buildCashRefund` may give null for a refund; only real movements go on to be stored.
  return movements.filter(movement => movement !== null)
}

/** Opens the drawer and prints the receipts once the sale's questions are answered. */
export function settleCashRefunds(sale: FinishedSale, document: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    for (const refund of listRefunds(getState(), sale, document)) {
      // What was stored decides, not the list. A missing movement of a return or voucher is passed
      // over in silence, while a missing one of a deposit is reported and shown to the operator.
      const movement = await db.cashiercontrolmovement.get(refund.id)
      // Not awaited: the loop goes on to the next refund while this one is being handed over.
      if (movement) void dispatch(handOverCash(movement))
      else if (refund.deposit) dispatch(tellUnbookedSurplus(refund.deposit))
    }
  }
}

/**
 * The dialog text contains markup, so the surplus with the order code is escaped there; the report
 * takes it as it is.
 */
function tellUnbookedSurplus({ amount, code, reference }: DepositRefund): AppThunk {
  const surplus = `sobra do sinal da encomenda ${code}`
  const report = `Saída de caixa da ${surplus} não foi gravada com a venda (movimento ${reference} ausente).`
  reportError('medium', 'customer-order', report)
  const text = `A venda foi finalizada, mas a saída de ${formatMoney(amount)} (${escapeHtml(surplus)}) não entrou no caixa.<br>Lance a devolução manualmente em Controle de caixa.`
  return dialogShow({ title: 'Atenção', text })
}
