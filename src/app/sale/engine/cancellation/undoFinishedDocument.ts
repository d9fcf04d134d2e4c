import { buildCashRefundReversal } from '@/cashier/books/cashRefunds'
import type { AppState, AppThunk } from '@/core/store'
import { cancelFiscalDocument, type FiscalCancellation } from '@/fiscal/cancelFiscalDocument'
import { classifyRequestError } from '@/fiscal/rules/classifyRequestError'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { sumBy } from '@/helper/Function/lists'
import { formatMoney } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { getDocumentGroup, getDocumentGroupTefPayments } from '@/payment/records/documentGroup'
import { releaseVouchersOfDocuments } from '@/payment/records/exchangeVoucherBalance'
import { checkDocumentCancellation, getRefundCashier } from '@/sale/engine/document/checkDocumentCancellation'
import { restoreDocumentPayment } from '@/sale/engine/document/restoreDocumentPayment'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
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
import { NOT_REVERSED, RepeatedReversalError } from './repeatedReversal'
import { reverseTefPayment } from './reverseTefPayment'

export interface CancelledDocument {
  document: DocumentRecord
  /** The document, and those issued with it. */
  group: DocumentRecord[]
  /** The cash of a return, on its way back into the drawer. */
  refundReversal: CashierControlMovementRecord | null
}

/**
 * Takes back what a document set off, then marks it cancelled. Everything outside comes first: what fails there leaves the
 * document active.
 */
export function undoFinishedDocument(iddocument: string): AppThunk<Promise<CancelledDocument>> {
  return async (dispatch, getState) => {
    const document = await db.document.get(iddocument)
    // The back office may have been faster.
    if (document?.status !== 'active') throw new Error('Este documento já foi cancelado.')
    await dispatch(checkDocumentCancellation(document))

    const group = await getDocumentGroup(document)
    const payments = await getDocumentGroupTefPayments(group)
    const isFirstTry = payments.some(payment => isTefPayment(payment) && payment.tef_reversal !== 'done')
    const hasReversedCards =
      getState().HelperSettings.tef.cancelPaymentOnCancelSale && (await dispatch(reverseCards(group)))
    const answers = await cancelGroupAtPortal(getState(), group).catch(error => {
      if (!hasReversedCards) throw error
      const text = `Documento ${document.document_number} (${iddocument}) continua ativo com o cartão já estornado`
      if (isFirstTry) reportError('high', 'tef', `${text}: ${describePortalFailure(error)}`)
      throw new Error(`${describePortalFailure(error).replace(/\.?$/, '.')} ${CARDS_ARE_REVERSED}`)
    })
    const cashier = await getRefundCashier(getState(), document)
    const refundReversal = cashier && (await buildCashRefundReversal(document, cashier))
    const undone: CancelledDocument = { document, group, refundReversal }
    await storeCancellation(undone, answers)
    return undone
  }
}

async function storeCancellation(
  { group, refundReversal }: CancelledDocument,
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
  await runCriticalWrite(() =>
    db.transaction('rw', db.document, db.documentpayment, db.cashiercontrolmovement, async () => {
      for (const document of group) await db.document.update(document.iddocument, describeCancellation(document))
      await releaseVouchersOfDocuments(group)
      if (refundReversal) await db.cashiercontrolmovement.add(refundReversal)
    }),
  )
}

/** The tax authority may refuse for good, as after its time limit: nobody must give the money back a second time. */
const CARDS_ARE_REVERSED = 'O pagamento no cartão já foi estornado ao cliente.'

/**
 * Answers whether a card paid the documents. A charge that went back is noted at once: asked for a second time, its
 * reversal would be refused for ever.
 */
function reverseCards(group: readonly DocumentRecord[]): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const payments = (await getDocumentGroupTefPayments(group)).filter(isTefPayment)
    const returned = payments.filter(payment => payment.tef_reversal === 'done')
    for (const payment of payments) {
      if (payment.tef_reversal === 'done') continue
      await db.documentpayment.update(payment.iddocumentpayment, { tef_reversal_asked: 1 })
      const reversal = await reverseTefPayment(dispatch, getState(), restoreDocumentPayment(payment))
      if (reversal.outcome === 'reversed') {
        returned.push(payment)
        continue
      }
      const message = describeRefusal(returned)
      const mayBeReversed = reversal.outcome === 'unknown' || payment.tef_reversal_asked
      throw mayBeReversed ? new RepeatedReversalError(payment, message) : new Error(message)
    }
    return payments.length > 0
  }
}

/** Whoever gives up here must know that the sale, which stays, is no longer paid in full. */
function describeRefusal(returned: readonly DocumentPaymentRecord[]): string {
  if (returned.length === 0) return NOT_REVERSED
  const amount = formatMoney(sumBy(returned, payment => payment.total_payment))
  return `${NOT_REVERSED} ${amount} desta venda já foram estornados em outro cartão.`
}

const NOTHING_TO_CANCEL: FiscalCancellation = { key: null, protocol: null }

async function cancelGroupAtPortal(
  state: AppState,
  group: readonly DocumentRecord[],
): Promise<ReadonlyMap<string, FiscalCancellation>> {
  const answers = new Map<string, FiscalCancellation>()
  for (const document of group) answers.set(document.iddocument, await cancelAtPortal(state, document))
  return answers
}

async function cancelAtPortal(state: AppState, document: DocumentRecord): Promise<FiscalCancellation> {
  if (!state.HelperSettings.fiscal.active || !document.fiscal_status) return NOTHING_TO_CANCEL
  try {
    return await cancelFiscalDocument(document.iddocument, true)
  } catch (error) {
    const isUnknownThere = getHttpStatus(error) === 404
    const isOffline = classifyRequestError(error) === 'network_error'
    if (isUnknownThere || (isOffline && (await isNeverSent(document)))) return NOTHING_TO_CANCEL
    throw error
  }
}

/** Issued while the Portal was out of reach, and still only here: it may have been sent while the card was reversed. */
async function isNeverSent({ iddocument }: DocumentRecord): Promise<boolean> {
  const document = await db.document.get(iddocument)
  const wasAnswered =
    document?.synchronization === SYNCHRONIZATION_SENT || document?.synchronization === SYNCHRONIZATION_REFUSED
  return document?.contingency === 1 && !document.sale_protocol && !wasAnswered
}
