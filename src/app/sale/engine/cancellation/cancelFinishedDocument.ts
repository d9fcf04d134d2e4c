import { buildCashRefundReversal, handOverCash } from '@/cashier'
import { type AppState, type AppThunk, dialogShow, setLoading, showFastMessage } from '@/core'
import { printDocumentSafely } from '@/device'
import { cancelFiscalDocument, classifyRequestError, type FiscalCancellation } from '@/fiscal'
import { db, runCriticalWrite } from '@/helper/Database'
import {
  escapeHtml,
  getErrorMessage,
  getLoggedUser,
  registerSuspiciousAction,
  reportCaughtError,
  trustedNow,
  writeLocalLog,
} from '@/helper/Function'
import { cancelCresceVendasDocument, getDocumentGroup, getDocumentGroupTefPayments } from '@/payment'
import { describePortalFailure, getHttpStatus, synchronizeDocument } from '@/sync'
import {
  type CashierControlMovementRecord,
  type DocumentRecord,
  SYNCHRONIZATION_REFUSED,
  SYNCHRONIZATION_SENT,
  SYNCHRONIZATION_WAITING,
  type UserRecord,
} from '@/type/database'
import { STATUS_SEARCHING_DOCUMENT_CANCELATION, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { restorePayment } from '../document/billBudget'
import { checkDocumentCancellation, getRefundCashier } from '../document/checkDocumentCancellation'
import { searchDocuments } from '../document/searchDocuments'
import { resetSaleState } from '../state/resetSaleState'
import { runSaleCommand } from '../state/runSaleCommand'
import { updateSaleReducer } from '../state/updateSaleReducer'
import {
  type CancelReason,
  describeReasonForAudit,
  isCancelReasonRequired,
  openCancellationReason,
} from './cancellationRequest'
import { reverseTefPayment } from './reverseTefPayment'

interface CancelledDocument {
  document: DocumentRecord
  /** The document, and those issued with it. */
  group: DocumentRecord[]
  /** The cash of a return, on its way back into the drawer. */
  refundReversal: CashierControlMovementRecord | null
}

/**
 * Cancels a finished sale, return or budget with everything it set off. What fails on the way leaves the document active,
 * so that it can be tried again. A second call joins the first.
 */
export function cancelFinishedDocument(
  document: DocumentRecord,
  permissionUser: Partial<UserRecord> | null,
  reason: CancelReason | null = null,
): AppThunk<Promise<void>> {
  return runSaleCommand(
    async (dispatch, getState) => {
      const iduserpermission = permissionUser?.iduser ?? null
      if (!reason && isCancelReasonRequired(getState().HelperSettings, 'document')) {
        const iduser = iduserpermission ?? getLoggedUser()?.iduser ?? null
        const returnStatus = STATUS_SEARCHING_DOCUMENT_CANCELATION
        await dispatch(openCancellationReason({ target: 'document', document, iduserpermission: iduser, returnStatus }))
        return
      }
      dispatch(veil(true))
      try {
        const cancelled = await dispatch(undoDocument(document.iddocument))
        await registerCancellation(cancelled, iduserpermission, reason)
        await dispatch(goOnSelling(cancelled))
      } catch (error) {
        dispatch(updateSaleReducer({ saleStatus: STATUS_SEARCHING_DOCUMENT_CANCELATION }))
        await dispatch(searchDocuments())
        dispatch(dialogShow({ title: 'Houve uma falha', text: escapeHtml(describePortalFailure(error)) }))
      } finally {
        dispatch(veil(false))
      }
    },
    { joinAs: 'cancelFinishedDocument' },
  )
}

/** Its own veil: the reversals in between open and close theirs. */
const veil = (show: boolean) => setLoading(show, null, true, 'cancelFinishedDocument')

function undoDocument(iddocument: string): AppThunk<Promise<CancelledDocument>> {
  return async (dispatch, getState) => {
    const document = await db.document.get(iddocument)
    // The back office may have been faster.
    if (document?.status !== 'active') throw new Error('Este documento já foi cancelado.')
    await checkDocumentCancellation(getState(), document)

    const group = await getDocumentGroup(document)
    if (getState().HelperSettings.tef.cancelPaymentOnCancelSale) await dispatch(reverseCards(group))
    const answers = new Map<string, FiscalCancellation>()
    for (const each of group) answers.set(each.iddocument, await cancelAtPortal(getState(), each))
    const cashier = await getRefundCashier(getState(), document)
    const refundReversal = cashier && (await buildCashRefundReversal(document, cashier))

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
      db.transaction('rw', db.document, db.cashiercontrolmovement, async () => {
        for (const each of group) await db.document.update(each.iddocument, describeCancellation(each))
        if (refundReversal) await db.cashiercontrolmovement.add(refundReversal)
      }),
    )
    return { document, group, refundReversal }
  }
}

/** A charge that went back is noted at once: asked for a second time, its reversal would be refused for ever. */
function reverseCards(group: readonly DocumentRecord[]): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    for (const payment of await getDocumentGroupTefPayments(group)) {
      if (payment.tef_reversal === 'done') continue
      const markReversed = async () => {
        await db.documentpayment.update(payment.iddocumentpayment, { tef_reversal: 'done' })
      }
      const isReversed = await reverseTefPayment(dispatch, getState(), restorePayment(payment), markReversed)
      if (!isReversed) throw new Error('Houve uma falhar ao cancelar o pagamento.')
    }
  }
}

const NOTHING_TO_CANCEL: FiscalCancellation = { key: null, protocol: null }

async function cancelAtPortal(state: AppState, document: DocumentRecord): Promise<FiscalCancellation> {
  if (!state.HelperSettings.fiscal.active || !document.fiscal_status) return NOTHING_TO_CANCEL
  try {
    return await cancelFiscalDocument(state, document.iddocument, true)
  } catch (error) {
    const isUnknownThere = getHttpStatus(error) === 404
    const isOffline = classifyRequestError(error) === 'network_error'
    if (isUnknownThere || (isOffline && isNeverSent(document))) return NOTHING_TO_CANCEL
    throw error
  }
}

/** Issued while the Portal was out of reach, and still only here. */
function isNeverSent({ contingency, sale_protocol, synchronization }: DocumentRecord): boolean {
  const wasAnswered = synchronization === SYNCHRONIZATION_SENT || synchronization === SYNCHRONIZATION_REFUSED
  return contingency === 1 && !sale_protocol && !wasAnswered
}

async function registerCancellation(
  { document, group }: CancelledDocument,
  iduserpermission: string | null,
  reason: CancelReason | null,
): Promise<void> {
  const { iddocument, operation, return_type } = document
  const isReturn = operation === 'sale-return'
  await registerSuspiciousAction(isReturn ? 'cancel-finished-return' : 'cancel-finished-sale', {
    iddocument,
    ...(group.length > 1 && { iddocumentgroup: group.map(each => each.iddocument) }),
    ...(isReturn && { return_type }),
    iduserpermission,
    ...describeReasonForAudit(reason),
  })
}

/** The document is cancelled: the rest may take its time, or fail, without holding up the next customer. */
function goOnSelling(cancelled: CancelledDocument): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { productList, paymentList, selectedPreSale } = getState().SceneSale
    const isSelling = productList.length > 0 || paymentList.length > 0 || selectedPreSale
    // The search is also reached from an open sale, whose customer is still there.
    await dispatch(isSelling ? returnToOpenSale() : resetSaleState())
    showFastMessage(describeSuccess(cancelled))
    void dispatch(printCancellation(cancelled))
    void dispatch(uploadCancellation())
    if (getState().HelperSettings.crescevendas?.active) void tellCresceVendas(cancelled.document)
  }
}

function returnToOpenSale(): AppThunk<Promise<void>> {
  return updateSaleReducer({
    saleStatus: STATUS_WAITING_PRODUCT,
    documentToCancel: null,
    interactiveHumanIn: '',
    interactiveHumanOut: '',
  })
}

function describeSuccess({ document, group }: CancelledDocument): string {
  if (document.operation === 'sale-return') return 'Devolução cancelada com sucesso!'
  if (document.operation === 'budget') return 'Orçamento cancelado com sucesso!'
  return group.length > 1
    ? 'Venda cancelada com sucesso! A NFC-e e o comprovante de serviços foram cancelados juntos.'
    : 'Venda cancelada com sucesso!'
}

function printCancellation({ document, group, refundReversal }: CancelledDocument): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (refundReversal) await dispatch(handOverCash(refundReversal))
    // The screen shows one printout: the document's own.
    const printed = getState().HelperSettings.printer.model === 'screen' ? [document] : group
    for (const { iddocument } of printed) await dispatch(printDocumentSafely(iddocument))
  }
}

function uploadCancellation(): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      await dispatch(synchronizeDocument())
    } catch (error) {
      // The next synchronization takes it along.
      writeLocalLog('cancelFinishedDocument', null, `Falha ao sincronizar o documento:\n${getErrorMessage(error)}`)
    }
  }
}

async function tellCresceVendas({ iddocument }: DocumentRecord): Promise<void> {
  try {
    await cancelCresceVendasDocument(iddocument)
  } catch (error) {
    const text = `Houve uma falha ao notificar o CresceVendas sobre o cancelamento do documento ${iddocument}.\n\n${getErrorMessage(error)}`
    reportCaughtError('medium', 'crescevendas', text, error)
  }
}
