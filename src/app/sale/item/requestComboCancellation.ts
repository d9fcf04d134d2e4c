/*
 * Sends one cancellation request for the lines that share a combo's uuid. A user passed in by the
 * caller counts as the permission and the request goes out directly; otherwise the permission
 * question decides, and its success callback sends the same request with the user who answered.
 */
import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { escapeHtml } from '@/helper/Function/text'
import { requestCancellation } from '@/sale/engine/cancellation/cancellationRequest'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { UserRecord } from '@/type/database'
import { CANCEL_TARGET_ITEM, STATUS_WAITING_PRODUCT } from '@/type/sale'

/** Cancels all lines of a sold combo, once somebody who may has allowed it. */
export function requestComboCancellation(
  comboInstanceUuid: string,
  permissionUser: UserRecord | null = null,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    const cancel = ({ iduser }: UserRecord) =>
      dispatch(requestCancellation({ target: CANCEL_TARGET_ITEM, comboInstanceUuid, iduserpermission: iduser }))
    if (permissionUser) {
      await cancel(permissionUser)
      return
    }
    const line = getState().SceneSale.productList.find(other => other.comboInstanceUuid === comboInstanceUuid)
    // A refusal only empties the input line: the status already went back to waiting for a product
    // before the question.
    const giveUp = () => dispatch(setInteractiveHuman(''))
    dispatch(askPermission('can_cancel_item', cancel, giveUp, `Cancelar o combo ${escapeHtml(line?.comboName)}`))
  }
}
