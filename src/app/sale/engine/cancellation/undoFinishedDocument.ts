import { buildCashRefundReversal } from '@/cashier/books/cashRefunds'
import type { AppState, AppThunk } from '@/core/store'
import { releaseBilledOrders } from '@/delivery/order/releaseBilledOrders'
import { cancelFiscalDocument, type FiscalCancellation } from '@/fiscal/cancelFiscalDocument'
import { classifyRequestError } from '@/fiscal/rules/classifyRequestError'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getDocumentGroup, getDocumentGroupTefPayments } from '@/payment/records/documentGroup'
import { releaseVouchersOfDocuments } from '@/payment/records/voucherFields'
import { checkDocumentCancellation, getRefundCashier } from '@/sale/engine/document/checkDocumentCancellation'
import { restoreDocumentPayment } from '@/sale/engine/document/restoreDocumentPayment'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { isTefPayment } from '@/tef/tefPayments'
import {
  type CashierControlMovementRecord,
  type DocumentPaymentRecord,
  type DocumentRecord,
  SYNCHRONIZATION_REFUSED,
  SYNCHRONIZATION_SENT,
  SYNCHRONIZATION_WAITING,
} from '@/type/database'
import { STATUS_SEARCHING_DOCUMENT_CANCELATION } from '@/type/sale'
import { type FailedReversal, reverseTefPayment } from './reverseTefPayment'
import { findStartedCancellation, forgetStartedCancellations, noteCancellationStarted } from './startedCancellations'

export interface CancelledDocument {
  document: DocumentRecord
  /** The document, and those issued with it. */
  group: DocumentRecord[]
  /** The cash of a return, on its way back into the drawer. */
  refundReversal: CashierControlMovementRecord | null
  /** An earlier try cancelled the documents. */
  onlyCardsWereLeft?: boolean
}

/**
 * Cancels a document, and those issued with it, at the tax office and then here; what fails there leaves them active. Its
 * cards go back afterwards, with `giveCardsBack`.
 */
export function undoFinishedDocument(iddocument: string): AppThunk<Promise<CancelledDocument>> {
  return async (dispatch, getState) => {
    const document = await db.document.get(iddocument)
    const started = await findStartedCancellation(iddocument)
    // The back office may have been faster.
    if (!document || (document.status !== 'active' && !started)) throw new Error('Este documento já foi cancelado.')
    if (started?.every(({ status }) => status === 'cancelled')) {
      return { document, group: started, refundReversal: null, onlyCardsWereLeft: true }
    }
    // A sale was in its time when its cancellation began. The voucher of a return may have paid for something since.
    if (!started || document.operation === 'sale-return') await dispatch(checkDocumentCancellation(document))

    const group = started ?? (await getDocumentGroup(document))
    if ((await findCards(getState(), group)).length > 0) await noteCancellationStarted(group)
    const answers = await cancelGroupAtPortal(group)
    const cashier = await getRefundCashier(getState(), document)
    const refundReversal = cashier && (await buildCashRefundReversal(document, cashier))
    await storeCancellation(group, refundReversal, answers)
    return { document, group, refundReversal }
  }
}

async function storeCancellation(
  group: readonly DocumentRecord[],
  refundReversal: CashierControlMovementRecord | null,
  answers: ReadonlyMap<string, FiscalCancellation>,
): Promise<void> {
  const cancelled = trustedNow().toISOString()
  const describeCancellation = ({ iddocument, operation }: DocumentRecord): Partial<DocumentRecord> => ({
    status: 'cancelled',
    cancelled,
    cancellation_key: answers.get(iddocument)?.key ?? null,
    cancellation_protocol: answers.get(iddocument)?.protocol ?? null,
    cancellation_xml: null,
    synchronization: SYNCHRONIZATION_WAITING,
    // Nobody can spend the voucher of a return that never was.
    ...(operation === 'sale-return' && { exchange_voucher_used: 'S' }),
  })
  const tables = [db.document, db.documentpayment, db.cashiercontrolmovement, db.ifoodorder, db.food99order]
  return runCriticalWrite(() =>
    db.transaction('rw', tables, async () => {
      const iddocuments = group.map(({ iddocument }) => iddocument)
      await releaseVouchersOfDocuments(iddocuments)
      for (const document of group) await db.document.update(document.iddocument, describeCancellation(document))
      await releaseBilledOrders(iddocuments)
      if (refundReversal) await db.cashiercontrolmovement.add(refundReversal)
    }),
  )
}

/** The card charges that go back with the documents. */
async function findCards(
  { HelperSettings }: AppState,
  group: readonly DocumentRecord[],
): Promise<DocumentPaymentRecord[]> {
  if (!HelperSettings.tef.cancelPaymentOnCancelSale) return []
  const payments = await getDocumentGroupTefPayments(group)
  return payments.filter(payment => isTefPayment(payment) && payment.tef_reversal !== 'done')
}

/**
 * Gives the cards of cancelled documents back. Each that went back is noted at once: asked for a second time, its reversal
 * would be refused for ever. Answers the one that stopped it.
 */
export function giveCardsBack(group: readonly DocumentRecord[]): AppThunk<Promise<FailedReversal | null>> {
  return async (dispatch, getState) => {
    const cards = await findCards(getState(), group)
    // After a power cut nobody must be asked again whether to cancel this sale.
    if (cards.length > 0) dispatch(updateSaleReducer({ saleStatus: STATUS_SEARCHING_DOCUMENT_CANCELATION }))
    for (const card of cards) {
      const payment = restoreDocumentPayment(card)
      const reversal = await reverseTefPayment(dispatch, getState(), payment)
      if (reversal.outcome !== 'reversed') return { ...reversal, payment }
    }
    await forgetStartedCancellations(group)
    return null
  }
}

const NOTHING_TO_CANCEL: FiscalCancellation = { key: null, protocol: null }

async function cancelGroupAtPortal(group: readonly DocumentRecord[]): Promise<ReadonlyMap<string, FiscalCancellation>> {
  const answers = new Map<string, FiscalCancellation>()
  try {
    for (const document of group) answers.set(document.iddocument, await cancelAtPortal(document))
  } catch (error) {
    // Refused, and not merely unanswered: the sale is what it was. Else it may be cancelled there and active here.
    const isRefused = (getHttpStatus(error) ?? SERVER_ERROR) < SERVER_ERROR
    const hasCancelled = [...answers.values()].some(({ key }) => key)
    await (isRefused && !hasCancelled ? forgetStartedCancellations(group) : noteCancellationStarted(group))
    throw error
  }
  return answers
}

const SERVER_ERROR = 500

/** A document that the tax office knows is cancelled there, also when the store sells without fiscal documents by now. */
async function cancelAtPortal(document: DocumentRecord): Promise<FiscalCancellation> {
  if (!document.fiscal_status) return NOTHING_TO_CANCEL
  try {
    return await cancelFiscalDocument(document.iddocument)
  } catch (error) {
    const isUnknownThere = getHttpStatus(error) === 404
    const isOffline = classifyRequestError(error) === 'network_error'
    if (isUnknownThere || (isOffline && (await isNeverSent(document)))) return NOTHING_TO_CANCEL
    throw error
  }
}

/** Issued while the Portal was out of reach, and still only here: it may have been sent just now. */
async function isNeverSent({ iddocument }: DocumentRecord): Promise<boolean> {
  const document = await db.document.get(iddocument)
  const wasAnswered =
    document?.synchronization === SYNCHRONIZATION_SENT || document?.synchronization === SYNCHRONIZATION_REFUSED
  return document?.contingency === 1 && !document.sale_protocol && !wasAnswered
}
