/*
 * Carries a cancellation from the request to the code that performs it, with a stop for the reason
 * where the settings want one. During that stop the request waits in SceneSale along with the
 * status to return to; confirming or abandoning clears it and restores that status. With or
 * without the stop, performCancellation then picks the handler by target.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { applyComboCancellation, applyItemCancellation } from '@/sale/engine/line/applyLineCancellation'
import { continueQuantityReduction } from '@/sale/engine/line/quantityReduction'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { CancellationRequest } from '@/type/SceneSale'
import { CANCEL_REASON_OTHER, CANCEL_REASONS, CANCEL_TARGET_SALE, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { cancelFinishedDocument } from './cancelFinishedDocument'
import type { CancelReason } from './cancellationReason'
import { isCancelReasonRequired, openCancellationReason } from './cancellationReason'
import { cancelOpenSale } from './cancelOpenSale'

/** Every cancellation passes here: it asks for the reason where the store wants one, then cancels. */

/** Cancels at once, or asks for the reason first. */
export function requestCancellation(request: CancellationRequest): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings, SceneSale } = getState()
    // returnStatus stands after the spread, so the status on screen now replaces one that the
    // request may have brought.
    await dispatch(
      isCancelReasonRequired(HelperSettings, request.target)
        ? openCancellationReason({ ...request, returnStatus: SceneSale.saleStatus })
        : performCancellation(request, null),
    )
  }
}

/**
 * Spread into the state both on confirming and on abandoning, so that no old request can be
 * confirmed a second time.
 */
const NO_REQUEST = { cancellationRequest: null, cancellationReasonCode: null, cancellationReasonText: '' }

const MIN_DESCRIPTION_LENGTH = 3

export function confirmCancellationReason(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const {
      cancellationRequest: request,
      cancellationReasonCode: code,
      cancellationReasonText: text,
    } = getState().SceneSale
    if (!request || !code) {
      showFastMessage('Escolha o motivo do cancelamento.', 'warning')
      return
    }
    const isOther = code === CANCEL_REASON_OTHER
    const description = isOther ? text.trim() : undefined
    // Counted after the trim: " ab " has 2 characters and is refused, "abc" passes. A preset
    // reason has an undefined description and skips the check.
    if (description !== undefined && description.length < MIN_DESCRIPTION_LENGTH) {
      showFastMessage('Descreva o motivo do cancelamento.', 'warning')
      return
    }
    // A code that is not in the list serves as its own label, so the audit still has a text.
    const label = CANCEL_REASONS.find(reason => reason.code === code)?.label ?? code
    await dispatch(cancelForReason(request, { code, label, description }))
  }
}

/** One step: a sale that ends does not go back to its items first. */
function cancelForReason(request: CancellationRequest, reason: CancelReason): AppThunk<Promise<unknown>> {
  // The lock matters for a sale: cancelOpenSale runs inside this command and abandons the running
  // one when the sale is not locked.
  return runSaleCommand(
    async dispatch => {
      // Request and reason travel on as arguments, so clearing their fields first loses nothing.
      dispatch(updateSaleReducer({ ...NO_REQUEST, saleStatus: request.returnStatus ?? STATUS_WAITING_PRODUCT }))
      await dispatch(performCancellation(request, reason))
    },
    { locks: request.target === CANCEL_TARGET_SALE },
  )
}

/** Nothing is cancelled. */
export function abandonCancellationReason(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    await dispatch(leaveReason(getState().SceneSale.cancellationRequest))
  }
}

/** Back to where the reason was asked. An open sale goes on at its items, whatever its payment had already brought them. */
function leaveReason(request: CancellationRequest | null): AppThunk<Promise<void>> {
  return runSaleCommand(async dispatch => {
    dispatch(updateSaleReducer({ ...NO_REQUEST, saleStatus: request?.returnStatus ?? STATUS_WAITING_PRODUCT }))
    // Other targets need no more than their old status back; a sale may have been asked about in
    // the middle of its payment.
    if (request?.target === CANCEL_TARGET_SALE) await dispatch(backToProductsFromPayment())
  })
}

export function performCancellation(
  request: CancellationRequest,
  reason: CancelReason | null,
): AppThunk<Promise<void>> {
  // Just the id survives the wait in the state, so the handlers get a user with no other field, or
  // null.
  const user = request.iduserpermission ? { iduser: request.iduserpermission } : null
  switch (request.target) {
    case 'item':
      // An empty list of group indexes counts as none, and the request is then handled as a plain
      // item.
      return request.comboInstanceUuid || request.comboGroupIndexes?.length
        ? applyComboCancellation(request, reason)
        : applyItemCancellation(request, reason)
    case 'quantity':
      return continueQuantityReduction(request, {
        iduserpermission: request.iduserpermission ?? null,
        cancelReason: reason,
      })
    case 'sale':
      return cancelOpenSale(user, reason)
    case 'document':
      return async dispatch => {
        // A request without its document ends here with nothing cancelled.
        if (request.document) await dispatch(cancelFinishedDocument(request.document, user, reason))
      }
  }
}
