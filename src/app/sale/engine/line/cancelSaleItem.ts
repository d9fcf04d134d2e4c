/*
 * Hands the cancellation of one line to the shared cancellation flow. The line is located and
 * checked first, then the request is credited either to a user whom the caller already has or to
 * one who agrees through the permission prompt. Both ways end in the same closure, and the product
 * list itself is not written here.
 */
import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { escapeHtml } from '@/helper/Function/text'
import { refuseServiceOrderItemChange } from '@/order/rules/serviceOrderLines'
import { getComboGroupIndexes } from '@/payment/pricing/comboLines'
import { requestCancellation } from '@/sale/engine/cancellation/cancellationRequest'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { UserRecord } from '@/type/database'
import { CANCEL_TARGET_ITEM, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { findLineIndex } from './findLineIndex'

/** Cancels a line, or the combo it belongs to, once somebody who may has agreed. */
export function cancelSaleItem(
  index: number | null,
  keepCancelled = true,
  lineUuid: string | null = null,
  permissionUser: Partial<UserRecord> | null = null,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    const { productList } = getState().SceneSale
    // With a lineUuid the index is ignored. An unknown identity gives -1, so the line is undefined
    // and the next check refuses it.
    const position = findLineIndex(productList, index, lineUuid)
    const line = productList[position]
    if (!line || line.cancelled) {
      dispatch(updateSaleReducer({ interactiveError: 'Produto não encontrado para remoção.' }))
      return
    }
    if (dispatch(refuseServiceOrderItemChange(line))) return

    const goOn = (user: Partial<UserRecord>) =>
      dispatch(
        requestCancellation({
          target: CANCEL_TARGET_ITEM,
          index: position,
          keepCancelled,
          productInternalUuid: line.internal_uuid,
          comboGroupIndexes: getComboGroupIndexes(productList, position),
          comboInstanceUuid: line.comboInstanceUuid,
          iduserpermission: user.iduser ?? getLoggedUser()?.iduser ?? null,
        }),
      )
    const goBack = () => dispatch(setInteractiveHuman(''))
    if (permissionUser) {
      await goOn(permissionUser)
      return
    }
    // Stays undefined while the prompt is open or after a refusal. The await at the end then
    // resolves at once, and a cancellation that starts later is not awaited by the caller.
    let cancelling: Promise<void> | undefined
    const text = `Cancelar o produto ${escapeHtml(line.product_name)}`
    const start = (user: UserRecord) => {
      cancelling = goOn(user)
    }
    dispatch(askPermission('can_cancel_item', start, goBack, text))
    // An operator who may cancel items himself is asked nothing: the cancellation is under way.
    await cancelling
  }
}
