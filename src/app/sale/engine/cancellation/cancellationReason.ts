/*
 * Decides whether a cancellation needs a reason, puts the question on screen and shapes the answer
 * for the audit. Opening the question cancels nothing: it stores the request in SceneSale and
 * changes the sale status, and the request waits there until the operator confirms or gives up.
 */
import { dialogHide } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { HelperSettings } from '@/type/HelperSettings'
import type { CancellationRequest } from '@/type/SceneSale'
import {
  CANCEL_REASON_OTHER,
  type CancelTarget,
  SALEMODEL_SELFCHECKOUT,
  STATUS_CHOOSING_CANCELLATION_REASON,
} from '@/type/sale'

export interface CancelReason {
  code: string
  label: string
  /** Free text of the reason "other". */
  description?: string
}

/** The fields that an audit record keeps of a reason; none without one. */
export function describeReasonForAudit(reason: CancelReason | null) {
  // The free text wins over the label: "other" with "cliente desistiu" is audited with that text,
  // a preset reason with its label.
  return reason ? { cancel_reason: reason.description || reason.label, cancel_reason_code: reason.code } : {}
}

export function isCancelReasonRequired({ general }: HelperSettings, target: CancelTarget): boolean {
  if (general.saleModel === SALEMODEL_SELFCHECKOUT) return false
  // Reducing a quantity follows the setting for items; it has none of its own.
  const isRequired: Record<CancelTarget, boolean> = {
    item: general.requireCancelReasonItem,
    quantity: general.requireCancelReasonItem,
    sale: general.requireCancelReasonSale,
    document: general.requireCancelReasonDocument,
  }
  return isRequired[target]
}

export function openCancellationReason(cancellationRequest: CancellationRequest): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { hidePresetCancelReasons } = getState().HelperSettings.general
    dispatch(dialogHide())
    // With the presets hidden there is nothing to pick, so "other" is chosen beforehand and just
    // its text remains to be typed.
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
