import { type AppThunk, dialogHide, showFastMessage } from '@/core'
import type { HelperSettings } from '@/type/HelperSettings'
import type { CancellationRequest } from '@/type/SceneSale'
import {
  CANCEL_REASON_OTHER,
  CANCEL_REASONS,
  type CancelTarget,
  SALEMODEL_SELFCHECKOUT,
  STATUS_CHOOSING_CANCELLATION_REASON,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'
import { applyComboCancellation, applyItemCancellation } from '../line/applyLineCancellation'
import { continueQuantityReduction } from '../line/quantityReduction'
import { backToProductsFromPayment } from '../payment/backToProductsFromPayment'
import { runSaleCommand } from '../state/runSaleCommand'
import { updateSaleReducer } from '../state/updateSaleReducer'
import { cancelFinishedDocument } from './cancelFinishedDocument'
import { cancelOpenSale } from './cancelOpenSale'

/** Every cancellation passes here: it asks for the reason where the store wants one, then cancels. */

export interface CancelReason {
  code: string
  label: string
  /** Free text of the reason "other". */
  description?: string
}

/** The fields that an audit record keeps of a reason; none without one. */
export function describeReasonForAudit(reason: CancelReason | null) {
  return reason ? { cancel_reason: reason.description || reason.label, cancel_reason_code: reason.code } : {}
}

export function isCancelReasonRequired({ general }: HelperSettings, target: CancelTarget): boolean {
  if (general.saleModel === SALEMODEL_SELFCHECKOUT) return false
  const isRequired: Record<CancelTarget, boolean> = {
    item: general.requireCancelReasonItem,
    quantity: general.requireCancelReasonItem,
    sale: general.requireCancelReasonSale,
    document: general.requireCancelReasonDocument,
  }
  return isRequired[target]
}

/** Cancels at once, or asks for the reason first. */
export function requestCancellation(request: CancellationRequest): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings, SceneSale } = getState()
    await dispatch(
      isCancelReasonRequired(HelperSettings, request.target)
        ? openCancellationReason({ ...request, returnStatus: SceneSale.saleStatus })
        : performCancellation(request, null),
    )
  }
}

const NO_REQUEST = { cancellationRequest: null, cancellationReasonCode: null, cancellationReasonText: '' }

export function openCancellationReason(cancellationRequest: CancellationRequest): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { hidePresetCancelReasons } = getState().HelperSettings.general
    dispatch(dialogHide())
    dispatch(
      updateSaleReducer({
        cancellationRequest,
        cancellationReasonCode: hidePresetCancelReasons ? CANCEL_REASON_OTHER : null,
        cancellationReasonText: '',
        saleStatus: STATUS_CHOOSING_CANCELLATION_REASON,
      }),
    )
  }
}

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
    if (description !== undefined && description.length < MIN_DESCRIPTION_LENGTH) {
      showFastMessage('Descreva o motivo do cancelamento.', 'warning')
      return
    }
    const label = CANCEL_REASONS.find(reason => reason.code === code)?.label ?? code
    await dispatch(leaveReason(request))
    await dispatch(performCancellation(request, { code, label, description }))
  }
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
    if (request?.target === 'sale') await dispatch(backToProductsFromPayment())
  })
}

export function performCancellation(
  request: CancellationRequest,
  reason: CancelReason | null,
): AppThunk<Promise<void>> {
  const user = request.iduserpermission ? { iduser: request.iduserpermission } : null
  switch (request.target) {
    case 'item':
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
        if (request.document) await dispatch(cancelFinishedDocument(request.document, user, reason))
      }
  }
}
