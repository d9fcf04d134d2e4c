/** What the keys can cancel: a line, the open sale, a stored sale or the open presale. */

import { askPermission } from '@/core/permission/askPermission'
import type { AppState, AppThunk } from '@/core/store'
import { escapeHtml, withArticle } from '@/helper/Function/text'
import { cancelSelectedPreSale } from '@/order/presale/deletePreSale'
import { isComboParentShown } from '@/payment/pricing/comboLines'
import { cancelFinishedDocument } from '@/sale/engine/cancellation/cancelFinishedDocument'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { cancelSaleItem } from '@/sale/engine/line/cancelSaleItem'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { requestComboCancellation } from '@/sale/item/requestComboCancellation'
import { getPreSaleTerm, lineFields } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { hasTefPayment } from '@/tef/tefPayments'
import type { UserRecord } from '@/type/database'
import {
  OPERATION_BUDGET,
  SALEMODEL_SELFCHECKOUT,
  STATUS_CONFIRMING_CURRENT_SALE_CANCELATION,
  STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION,
  STATUS_SEARCHING_DOCUMENT_CANCELATION,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { openGuardedConfirmation } from './guardedConfirmation'

/** The supervisor's prompt says what it is asked for. */
export function productCancellationText({ SceneSale }: AppState): string | null {
  const line = SceneSale.productList[SceneSale.selectedProductListIndex ?? -1]
  return line ? `Cancelar o produto ${escapeHtml(line.product_name)}` : null
}

function openSaleCancellationText({ SceneSale }: AppState): string {
  if (SceneSale.selectedPreSale) return 'Cancelar as alterações'
  return SceneSale.operation === OPERATION_BUDGET ? 'Cancelar o orçamento atual' : 'Cancelar a venda atual'
}

function getDocumentCancellationText({ SceneSale }: AppState): string {
  const { documentToCancel, selectedPreSale, operation } = SceneSale
  if (!documentToCancel && selectedPreSale) return describePreSaleDeletion(SceneSale)
  const word = operation === OPERATION_BUDGET ? 'o orçamento' : 'a venda'
  return `Cancelar ${word} ${escapeHtml(documentToCancel?.document_number ?? '')}`.trimEnd()
}

export function describePreSaleDeletion({ preSaleType, preSaleTerm }: AppState['SceneSale']): string {
  return `Excluir ${withArticle(escapeHtml(getPreSaleTerm(preSaleType, preSaleTerm)))}`
}

export function backToProductEntry(): AppThunk<Promise<void>> {
  return updateSaleReducer({
    saleStatus: STATUS_WAITING_PRODUCT,
    cancellationPermissionUser: null,
    ...lineFields(''),
  })
}

/** The sale goes on with its items, at the prices they had before a payment phase. */
export function keepOpenSale(): AppThunk<Promise<void>> {
  return dispatch => {
    dispatch(updateSaleReducer({ cancellationPermissionUser: null }))
    return dispatch(backToProductsFromPayment())
  }
}

export function backFromPreviousSaleCancellation(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { documentToCancel } = getState().SceneSale
    const saleStatus = documentToCancel ? STATUS_SEARCHING_DOCUMENT_CANCELATION : STATUS_WAITING_PRODUCT
    dispatch(updateSaleReducer({ cancellationPermissionUser: null, saleStatus }))
  }
}

/** Cancels the selected line, or the combo that is shown as one. */
export function cancelSelectedItem(user: UserRecord | null): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings, SceneSale } = getState()
    const index = SceneSale.selectedProductListIndex
    const line = SceneSale.productList[index ?? -1]
    if (!line) return
    const isCombo = isComboParentShown(HelperSettings.general) && line.comboInstanceUuid && !line.cancelled
    await dispatch(
      isCombo && line.comboInstanceUuid
        ? requestComboCancellation(line.comboInstanceUuid, user)
        : cancelSaleItem(index, true, null, user),
    )
  }
}

/** Cancels the open sale once somebody who may has agreed. A customer's card is given back only with a supervisor there. */
export function askOpenSaleCancellation(user: UserRecord | null): AppThunk {
  return (dispatch, getState) => {
    if (user) {
      dispatch(cancelOpenSale(user))
      return
    }
    const { HelperSettings, SceneSale } = getState()
    const forcePrompt =
      HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT && hasTefPayment(SceneSale.paymentList)
    dispatch(
      askPermission(
        'can_cancel_unfinished_document',
        granting => dispatch(cancelOpenSale(granting)),
        () => dispatch(keepOpenSale()),
        openSaleCancellationText(getState()),
        null,
        { forcePrompt },
      ),
    )
  }
}

/** Asks whether the open sale is to be cancelled. */
export function confirmOpenSaleCancellation(): AppThunk {
  return openGuardedConfirmation({
    status: STATUS_CONFIRMING_CURRENT_SALE_CANCELATION,
    permission: 'can_cancel_unfinished_document',
    run: askOpenSaleCancellation,
    describe: openSaleCancellationText,
    refuse: keepOpenSale,
  })
}

/** Cancels the document that was chosen, or deletes the open presale: whatever the question named. */
export function cancelSelectedDocument(user: UserRecord | null): AppThunk {
  return (dispatch, getState) => {
    const { documentToCancel, selectedPreSale } = getState().SceneSale
    const cancel = (granting: UserRecord) => {
      if (documentToCancel) dispatch(cancelFinishedDocument(documentToCancel, granting))
      else if (selectedPreSale) dispatch(cancelSelectedPreSale(granting))
    }
    if (user) {
      cancel(user)
      return
    }
    dispatch(
      askPermission(
        'can_cancel_finished_document',
        cancel,
        () => dispatch(backFromPreviousSaleCancellation()),
        getDocumentCancellationText(getState()),
      ),
    )
  }
}

/**
 * Opens the question whether a stored document, or the open presale, is to be cancelled. From the search it is the document
 * chosen there, even while a presale is open.
 */
export function startPreviousSaleCancellation(): AppThunk {
  return (dispatch, getState) => {
    const { saleStatus, searchDocumentResult, searchDocumentSelectedIndex } = getState().SceneSale
    const isSearching = saleStatus === STATUS_SEARCHING_DOCUMENT_CANCELATION
    const chosen = isSearching ? searchDocumentResult[searchDocumentSelectedIndex ?? -1] : undefined
    if (isSearching && !chosen) return
    dispatch(updateSaleReducer({ documentToCancel: chosen ?? null }))
    dispatch(
      openGuardedConfirmation({
        status: STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION,
        permission: 'can_cancel_finished_document',
        run: cancelSelectedDocument,
        describe: getDocumentCancellationText,
        refuse: backFromPreviousSaleCancellation,
      }),
    )
  }
}
