/*
 * Cancels a finished document together with its group, in a fixed order: read and check, ask the
 * tax office, then store the result in one local transaction. What the office answers travels as a
 * map from document id to key and protocol, and is merged into the records at the end. A failure
 * there is thrown before the first local write, so the records stay as they were. Card charges are
 * only marked as owed here.
 */
import { buildCashRefundReversal } from '@/cashier/books/cashRefunds'
import type { AppState, AppThunk } from '@/core/store'
import { releaseBilledOrders } from '@/delivery/order/releaseBilledOrders'
import { cancelFiscalDocument, type FiscalCancellation } from '@/fiscal/cancelFiscalDocument'
import { classifyRequestError } from '@/fiscal/rules/classifyRequestError'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getDocumentGroup, getDocumentGroupTefPayments } from '@/payment/records/documentGroup'
import { NO_VOUCHER, releaseVouchersOfDocuments } from '@/payment/records/voucherFields'
import { checkDocumentCancellation, getRefundCashier } from '@/sale/engine/document/checkDocumentCancellation'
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

export interface CancelledDocument {
  document: DocumentRecord
  /** The document, and those issued with it. */
  group: DocumentRecord[]
  /** The cash of a return, on its way back into the drawer. */
  refundReversal: CashierControlMovementRecord | null
}

/**
 * Cancels a document, and those issued with it, at the tax office and then here; what fails there leaves them active. Its
 * cards are owed to their customers from then on: `giveCardsBack`.
 */
export function undoFinishedDocument(iddocument: string): AppThunk<Promise<CancelledDocument>> {
  return async (dispatch, getState) => {
    const document = await db.document.get(iddocument)
    // The back office may have been faster.
    if (document?.status !== 'active') throw new Error('Este documento já foi cancelado.')
    await dispatch(checkDocumentCancellation(document))

    const group = await getDocumentGroup(document)
    // Read before the tax office is asked, so that a failure to read them ends the attempt while
    // nothing is cancelled anywhere.
    const cards = await findCards(getState(), group)
    const isFiscal = getState().HelperSettings.fiscal.active
    // With the fiscal part switched off the list is empty, nobody is asked, and the records later
    // get a null key and protocol.
    const answers = await cancelGroupAtPortal(isFiscal ? group : [])
    const cashier = await getRefundCashier(getState(), document)
    const refundReversal = cashier && (await buildCashRefundReversal(document, cashier))
    await storeCancellation(group, cards, refundReversal, answers)
    return { document, group, refundReversal }
  }
}

async function storeCancellation(
  group: readonly DocumentRecord[],
  cards: readonly DocumentPaymentRecord[],
  refundReversal: CashierControlMovementRecord | null,
  answers: ReadonlyMap<string, FiscalCancellation>,
): Promise<void> {
  // Taken once, so that the documents of a group share one cancellation time.
  const cancelled = trustedNow().toISOString()
  // The spread of `false` adds nothing, so the voucher fields are touched on a return alone.
  const describeCancellation = ({ iddocument, operation }: DocumentRecord): Partial<DocumentRecord> => ({
    status: 'cancelled',
    cancelled,
    cancellation_key: answers.get(iddocument)?.key ?? null,
    cancellation_protocol: answers.get(iddocument)?.protocol ?? null,
    cancellation_xml: null,
    synchronization: SYNCHRONIZATION_WAITING,
    ...(operation === 'sale-return' && NO_VOUCHER),
  })
  // The transaction has to be opened with the tables that the helpers called inside it use, too:
  // Dexie rejects access to a table that is not named here.
  const tables = [db.document, db.documentpayment, db.cashiercontrolmovement, db.ifoodorder, db.food99order]
  return runCriticalWrite(() =>
    db.transaction('rw', tables, async () => {
      const iddocuments = group.map(({ iddocument }) => iddocument)
      await releaseVouchersOfDocuments(iddocuments)
      for (const document of group) await db.document.update(document.iddocument, describeCancellation(document))
      // In the same transaction as the status: a document cannot be stored as cancelled while its
      // cards are not yet noted as owed.
      for (const { iddocumentpayment } of cards) {
        await db.documentpayment.update(iddocumentpayment, { tef_reversal: 'owed' })
      }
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
  // With this setting off no card is marked as owed, and the documents are cancelled without them.
  if (!HelperSettings.tef.cancelPaymentOnCancelSale) return []
  const payments = await getDocumentGroupTefPayments(group)
  // A charge already marked 'done' is left out, or storing the cancellation would turn it back
  // into 'owed'.
  return payments.filter(payment => isTefPayment(payment) && payment.tef_reversal !== 'done')
}

const NOTHING_TO_CANCEL: FiscalCancellation = { key: null, protocol: null }

async function cancelGroupAtPortal(group: readonly DocumentRecord[]): Promise<ReadonlyMap<string, FiscalCancellation>> {
  const answers = new Map<string, FiscalCancellation>()
  // Asked one at a time: the first error ends the loop before the next document is asked about.
  for (const document of group) answers.set(document.iddocument, await cancelAtPortal(document))
  return answers
}

async function cancelAtPortal(document: DocumentRecord): Promise<FiscalCancellation> {
  if (!document.fiscal_status) return NOTHING_TO_CANCEL
  try {
    // The `await` matters: a bare returned promise would reject outside this `try`, and the cases
    // below would never be looked at.
    return await cancelFiscalDocument(document.iddocument)
  } catch (error) {
    const isUnknownThere = getHttpStatus(error) === 404
    const isOffline = classifyRequestError(error) === 'network_error'
    // A 404 is enough by itself. A network error counts as nothing to cancel only for a document
    // that never left this device; otherwise the error goes on to the caller and the document
    // stays active.
    if (isUnknownThere || (isOffline && (await isNeverSent(document)))) return NOTHING_TO_CANCEL
    throw error
  }
}

/** Issued while the Portal was out of reach, and still only here: it may have been sent just now. */
async function isNeverSent({ iddocument }: DocumentRecord): Promise<boolean> {
  // Read again, because the record passed in was loaded before the request and may be out of date
  // by now.
  const document = await db.document.get(iddocument)
  const wasAnswered =
    document?.synchronization === SYNCHRONIZATION_SENT || document?.synchronization === SYNCHRONIZATION_REFUSED
  // A record with contingency 1, no protocol and a waiting synchronization gives true; the same
  // one marked as sent gives false. A record that is gone gives false as well, so the error is
  // thrown on.
  return document?.contingency === 1 && !document.sale_protocol && !wasAnswered
}
