import { askPermission } from '@/core/permission/askPermission'
import { hasPermission } from '@/core/permission/hasPermission'
import type { AppThunk } from '@/core/store'
import { valueGetterHide } from '@/core/valueGetter/valueGetter'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { roundDecimals } from '@/helper/Function/numbers'
import {
  describeReasonForAudit,
  isCancelReasonRequired,
  openCancellationReason,
} from '@/sale/engine/cancellation/cancellationReason'
// biome-ignore lint/suspicious/noImportCycles: a reduction asks for its reason, then goes on where it began
import { changeComboQuantity } from '@/sale/item/changeComboQuantity'
// biome-ignore lint/suspicious/noImportCycles: a reduction asks for its reason, then goes on where it began
import { confirmProductQuantity, type ReductionInfo } from '@/sale/item/confirmProductQuantity'
import type { UserRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import type { CancellationRequest, SceneSaleState } from '@/type/SceneSale'
import { CANCEL_TARGET_QUANTITY, OPERATION_SALE, SALEMODEL_PRESALECOLLECTOR } from '@/type/sale'
// biome-ignore lint/suspicious/noImportCycles: a reduction asks for its reason, then goes on where it began
import { decreaseProductQuantity } from './changeQuantity'
import { rescaleLine, takeDifference } from './rescaleLine'

/** What the customer no longer takes is recorded, and the store may want a supervisor and a reason for it. */

export type ReductionRequest = Omit<CancellationRequest, 'target'>

const NOBODY_ASKED: ReductionInfo = { iduserpermission: null, cancelReason: null }

export function isQuantityReductionRecorded({ operation }: SceneSaleState, saleModel: string): boolean {
  return operation === OPERATION_SALE && saleModel !== SALEMODEL_PRESALECOLLECTOR
}

/**
 * Gives the info at once when nobody has to allow the reduction. Else it asks and gives null: the reduction runs again
 * with the info once it is there.
 */
export function requestQuantityReduction(
  request: ReductionRequest,
  onRefused: () => unknown = () => {},
  permissionUser: UserRecord | null = null,
): AppThunk<Promise<ReductionInfo | null>> {
  return async (dispatch, getState) => {
    const { HelperSettings: settings } = getState()
    if (!settings.general.requireQuantityReductionPermission) return NOBODY_ASKED

    const goOn = (user: Partial<UserRecord> | null) => {
      const iduserpermission = user?.iduser ?? getLoggedUser()?.iduser ?? null
      return dispatch(
        isCancelReasonRequired(settings, CANCEL_TARGET_QUANTITY)
          ? openCancellationReason({
              ...request,
              target: CANCEL_TARGET_QUANTITY,
              iduserpermission,
              returnStatus: getState().SceneSale.saleStatus,
            })
          : continueQuantityReduction(request, { iduserpermission, cancelReason: null }),
      )
    }
    if (permissionUser && hasPermission(permissionUser, 'can_cancel_item')) await goOn(permissionUser)
    else {
      dispatch(valueGetterHide())
      dispatch(askPermission('can_cancel_item', goOn, onRefused))
    }
    return null
  }
}

/** Runs the reduction again, now allowed. */
export function continueQuantityReduction(request: ReductionRequest, info: ReductionInfo): AppThunk<Promise<void>> {
  return async dispatch => {
    switch (request.kind) {
      case 'decrease':
        return dispatch(decreaseProductQuantity(request.index ?? null, request.productInternalUuid, info))
      case 'edit':
        return dispatch(confirmProductQuantity(() => dispatch(valueGetterHide()), info))
      case 'combo':
        return dispatch(changeComboQuantity(request.comboInstanceUuid ?? '', request.delta ?? 0, info))
      default:
        return undefined
    }
  }
}

/** Audits what was taken out of a line, and gives it as a cancelled piece with an identity of its own. */
export function buildRemovedQuantityRecord(
  line: SaleProduct,
  previousQuantity: number,
  newQuantity: number,
  { iduserpermission, cancelReason }: ReductionInfo,
): SaleProduct {
  const quantity = roundDecimals(previousQuantity - newQuantity, 3)
  const left = rescaleLine({ ...line, quantity: previousQuantity }, newQuantity)
  registerSuspiciousAction('decrease-product-quantity', {
    product: { ...line, quantity },
    previous_quantity: previousQuantity,
    new_quantity: newQuantity,
    iduserpermission,
    ...describeReasonForAudit(cancelReason),
  })
  return {
    ...line,
    ...takeDifference(line, left),
    internal_uuid: crypto.randomUUID(),
    quantity,
    cancelled: true,
    cancelled_at: trustedNow().toISOString(),
    cancelled_by: iduserpermission ?? getLoggedUser()?.iduser ?? null,
  }
}
