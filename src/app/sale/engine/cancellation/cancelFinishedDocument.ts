/*
 * Takes a finished document through its cancellation in stages, three of which can end the run: a
 * reason still to be asked for, returns already paid out, and a failure while undoing. The first
 * two stop before anything is changed, and a new call with more arguments carries on from there.
 * Once the undoing succeeds, its result, the document with its group, feeds the audit entry, the
 * card refunds, the messages, the printouts and the club. Audit, screen and cards are awaited in
 * that order; printing, upload and club are started last and not awaited.
 */
import { handOverCash } from '@/cashier/books/cashRefunds'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { type DialogRequest, dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { printDocumentSafely } from '@/device/printout/printDocument'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { getErrorMessage } from '@/helper/Function/errors'
import { sumBy } from '@/helper/Function/lists'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { formatMoney } from '@/helper/Function/numbers'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { escapeHtml } from '@/helper/Function/text'
import { cancelCresceVendasDocument } from '@/payment/club/cresceVendas/cresceVendasDocuments'
import { findCompanions, getDocumentGroup } from '@/payment/records/documentGroup'
import { isPrimaryDocument } from '@/payment/records/documentKinds'
import { findReturns } from '@/payment/records/findReturns'
import { searchDocuments } from '@/sale/engine/document/searchDocuments'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { synchronizeDocument } from '@/sync/upload/synchronizeDocument'
import type { DocumentRecord, UserRecord } from '@/type/database'
import { CANCEL_TARGET_DOCUMENT, STATUS_SEARCHING_DOCUMENT_CANCELATION } from '@/type/sale'
import {
  type CancelReason,
  describeReasonForAudit,
  isCancelReasonRequired,
  openCancellationReason,
} from './cancellationReason'
import { giveCardsBack } from './giveCardsBack'
import { type CancelledDocument, undoFinishedDocument } from './undoFinishedDocument'

/**
 * Cancels a finished sale, return or budget with everything it set off. A refusal of the tax office leaves the document
 * active; a card that does not go back leaves it cancelled. A second call joins the first.
 */
export function cancelFinishedDocument(
  document: DocumentRecord,
  permissionUser: Partial<UserRecord> | null,
  reason: CancelReason | null = null,
  { despiteReturns = false } = {},
): AppThunk<Promise<void>> {
  return runSaleCommand(
    async (dispatch, getState) => {
      // Null when nobody else gave permission. The audit entry keeps that null, whereas the
      // request for a reason below falls back to the logged user.
      const iduserpermission = permissionUser?.iduser ?? null
      if (!reason && isCancelReasonRequired(getState().HelperSettings, CANCEL_TARGET_DOCUMENT)) {
        const iduser = iduserpermission ?? getLoggedUser()?.iduser ?? null
        const returnStatus = STATUS_SEARCHING_DOCUMENT_CANCELATION
        await dispatch(
          openCancellationReason({ target: CANCEL_TARGET_DOCUMENT, document, iduserpermission: iduser, returnStatus }),
        )
        // Nothing is cancelled in this run. The reason can only come in through the `reason`
        // argument of another call, which then passes this check.
        return
      }
      // With despiteReturns the sum counts as 0, so a question that was already answered is not
      // asked a second time.
      const returned = despiteReturns ? 0 : await sumReturnsOf(document)
      if (returned > 0) {
        // The same reason is handed on, otherwise a store that requires one would ask for it again
        // after this warning.
        const goOn = () => dispatch(cancelFinishedDocument(document, permissionUser, reason, { despiteReturns: true }))
        await dispatch(backToSearch(describeReturns(returned, goOn)))
        return
      }
      // The TEF client asks questions of its own: the cards go back without this veil.
      const undoing = dispatch(
        underVeil('Por favor, aguarde...', () => dispatch(undoFinishedDocument(document.iddocument))),
      )
      // A failure becomes a notice over the refreshed search, and the catch then yields no value.
      // The check below takes that as the sign to stop, so neither audit entry nor card refund
      // follows a document that was not undone.
      const cancelled = await undoing.catch(failure => dispatch(backToSearch(describeFailure(failure))))
      if (!cancelled) return
      // Written before the screen is cleared and the cards are tried, so the entry exists even if
      // one of those steps fails.
      await registerCancellation(cancelled, iduserpermission, reason)
      await dispatch(goOnSelling())
      // Comes after the sale screen is settled, because a card that fails here no longer changes
      // what happened to the document.
      await dispatch(giveCardsBack(cancelled.group))
      showFastMessage(describeSuccess(cancelled))
      dispatch(tellOfDeposit(cancelled))
      dispatch(tellOthers(cancelled))
    },
    { joinAs: 'cancelFinishedDocument', locks: true },
  )
}

/**
 * Leaves the operator in the search for documents with a notice on top. The search runs again so
 * that the list follows the current state of the documents.
 */
function backToSearch(notice: DialogRequest): AppThunk<Promise<void>> {
  return dispatch => {
    dispatch(updateSaleReducer({ saleStatus: STATUS_SEARCHING_DOCUMENT_CANCELATION }))
    dispatch(dialogShow(notice))
    return dispatch(searchDocuments())
  }
}

/** What the customer had back already for goods of this sale, here at this terminal. */
async function sumReturnsOf(document: DocumentRecord): Promise<number> {
  // Only the sales of the group are looked up, so a budget or a return without a sale in its group
  // has nothing to add up and goes on without a warning. Two returns of 12.50 and 7.50 give 20,
  // whichever sale of the group they belong to.
  const sales = (await getDocumentGroup(document)).filter(({ operation }) => operation === 'sale')
  const returns = await Promise.all(sales.map(findReturns))
  return sumBy(returns.flat(), ({ total_document }) => Number(total_document))
}

/**
 * Only the second button carries goOn. Going back, also by the escape key, leaves the sale as it
 * is.
 */
const describeReturns = (returned: number, goOn: () => unknown): DialogRequest => ({
  title: 'Venda com devolução',
  belongsToSale: true,
  text: `O cliente já recebeu ${formatMoney(returned)} de volta por produtos desta venda.<br>O cancelamento devolve o valor inteiro mais uma vez.`,
  buttons: [
    { text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape' },
    { text: 'Cancelar a venda', color: 'danger', icon: 'trash', onClick: goOn },
  ],
})

/**
 * Dialog texts may hold markup such as line breaks, so a message from elsewhere is escaped before
 * it is shown.
 */
const describeFailure = (failure: unknown): DialogRequest => ({
  title: 'Houve uma falha',
  text: escapeHtml(describePortalFailure(failure)),
})

async function registerCancellation(
  { document, group }: CancelledDocument,
  iduserpermission: string | null,
  reason: CancelReason | null,
): Promise<void> {
  const { iddocument, operation, return_type } = document
  // Everything that is not a return, budgets included, is registered under the action for sales.
  const isReturn = operation === 'sale-return'
  // Spreading false adds no key: a document without companions has no iddocumentgroup, while a
  // group of two lists both ids, the cancelled document's included.
  await registerSuspiciousAction(isReturn ? 'cancel-finished-return' : 'cancel-finished-sale', {
    iddocument,
    ...(group.length > 1 && { iddocumentgroup: group.map(each => each.iddocument) }),
    ...(isReturn && { return_type }),
    iduserpermission,
    ...describeReasonForAudit(reason),
  })
}

/** Only the Portal knows whether its order gets a deposit back: nothing is paid out by itself. */
function tellOfDeposit({ group }: CancelledDocument): AppThunk<void> {
  return dispatch => {
    // One notice at most: the first document of the group that is tied to a customer order decides
    // its text.
    const paid = group.find(({ id_customer_order }) => id_customer_order)
    if (!paid) return
    const text = `O sinal da encomenda <b>${escapeHtml(paid.customer_order_code)}</b> pagou uma parte desta venda.<br>Se ela não estiver de novo em "Encomendas com sinal", devolva-o ao cliente e lance a saída no caixa.`
    dispatch(dialogShow({ title: 'Atenção', text }))
  }
}

/** The document is cancelled: the rest may take its time, or fail, without holding up the next customer. */
function tellOthers(cancelled: CancelledDocument): AppThunk<void> {
  return (dispatch, getState) => {
    // Cash and printouts, upload and club run side by side, and none waits for another.
    void dispatch(printCancellation(cancelled))
    void dispatch(uploadCancellation())
    if (getState().HelperSettings.crescevendas?.active) void tellCresceVendas(getState(), cancelled.document)
  }
}

function goOnSelling(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { productList, paymentList, selectedPreSale } = getState().SceneSale
    // A pre-sale that is selected counts as an open sale even before it has items or payments.
    // Resetting in that case would throw away the sale of a waiting customer.
    const isSelling = productList.length > 0 || paymentList.length > 0 || selectedPreSale
    // The search is also reached from an open sale, whose customer is still there.
    await dispatch(isSelling ? returnToOpenSale() : resetSaleState())
  }
}

/** Also from its payment phase, whose prices it must not keep among its items. */
function returnToOpenSale(): AppThunk<Promise<void>> {
  return async dispatch => {
    // Drops only what belongs to the cancellation; the items of the open sale are not touched
    // here.
    dispatch(updateSaleReducer({ documentToCancel: null, interactiveHumanIn: '', interactiveHumanOut: '' }))
    await dispatch(backToProductsFromPayment())
  }
}

function describeSuccess({ document, group }: CancelledDocument): string {
  if (document.operation === 'sale-return') return 'Devolução cancelada com sucesso!'
  if (document.operation === 'budget') return 'Orçamento cancelado com sucesso!'
  // A group of more than one document gets the text that names both papers, so the operator knows
  // that the second needs no cancellation of its own.
  return group.length > 1
    ? 'Venda cancelada com sucesso! A NFC-e e o comprovante de serviços foram cancelados juntos.'
    : 'Venda cancelada com sucesso!'
}

function printCancellation({ document, group, refundReversal }: CancelledDocument): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // The cash is handled before the first printout, and only if undoing the document left a
    // refund to reverse.
    if (refundReversal) await dispatch(handOverCash(refundReversal))
    // The screen shows one printout: the document's own.
    const printed = getState().HelperSettings.printer.model === 'screen' ? [document] : group
    // One at a time, so the printouts of a group come out in its order.
    for (const { iddocument } of printed) await dispatch(printDocumentSafely(iddocument))
  }
}

function uploadCancellation(): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      // Caught here because the caller does not await this promise, so nobody else would handle
      // its rejection.
      await dispatch(synchronizeDocument())
    } catch (error) {
      // The next synchronization takes it along.
      writeLocalLog('cancelFinishedDocument', null, `Falha ao sincronizar o documento:\n${getErrorMessage(error)}`)
    }
  }
}

/** The club knows purchases only, and a sale of goods and services by the document of its goods. */
async function tellCresceVendas(state: AppState, document: DocumentRecord): Promise<void> {
  if (document.operation !== 'sale' && document.operation !== 'service') return
  // The document itself is looked at first, then its companions. Cancelling the service part of a
  // mixed sale therefore reports the id of its primary companion, while a document without one is
  // reported by its own id.
  const { iddocument } = [document, ...(await findCompanions(document))].find(isPrimaryDocument) ?? document
  try {
    await cancelCresceVendasDocument(state, iddocument)
  } catch (error) {
    // The failure is reported and goes no further, since the cancellation itself already stands.
    const text = `Houve uma falha ao notificar o CresceVendas sobre o cancelamento do documento ${iddocument}.\n\n${getErrorMessage(error)}`
    reportCaughtError('medium', 'crescevendas', text, error)
  }
}
