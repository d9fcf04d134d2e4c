import { type AppThunk, askPermission } from '@/core'
import { escapeHtml, getLoggedUser } from '@/helper/Function'
import { refuseServiceOrderItemChange } from '@/order'
import { getComboGroupIndexes } from '@/payment'
import { setInteractiveHuman } from '@/sale/input'
import type { UserRecord } from '@/type/database'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { requestCancellation } from '../cancellation/cancellationRequest'
import { updateSaleReducer } from '../state/updateSaleReducer'
import { findLineIndex } from './findLineIndex'

/** Cancels a line, or the combo it belongs to, once somebody who may has agreed. */
export function cancelSaleItem(
  index: number | null,
  keepCancelled = true,
  lineUuid: string | null = null,
  permissionUser: Partial<UserRecord> | null = null,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { productList } = getState().SceneSale
    const position = findLineIndex(productList, index, lineUuid)
    const line = productList[position]
    if (!line || line.cancelled) {
      dispatch(
        updateSaleReducer({
          saleStatus: STATUS_WAITING_PRODUCT,
          interactiveError: 'Produto não encontrado para remoção.',
        }),
      )
      return
    }
    if (dispatch(refuseServiceOrderItemChange(line, STATUS_WAITING_PRODUCT))) return

    const goOn = (user: Partial<UserRecord>) =>
      dispatch(
        requestCancellation({
          target: 'item',
          index: position,
          keepCancelled,
          productInternalUuid: line.internal_uuid,
          comboGroupIndexes: getComboGroupIndexes(productList, position),
          comboInstanceUuid: line.comboInstanceUuid,
          iduserpermission: user.iduser ?? getLoggedUser()?.iduser ?? null,
        }),
      )
    const goBack = () => {
      dispatch(setInteractiveHuman(''))
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    }
    if (permissionUser) {
      await goOn(permissionUser)
      return
    }
    let cancelling: Promise<void> | undefined
    const text = `Cancelar o produto ${escapeHtml(line.product_name)}`
    const start = (user: UserRecord) => {
      cancelling = goOn(user)
    }
    dispatch(askPermission('can_cancel_item', start, goBack, text))
    // Already under way for an operator who may do it himself.
    await cancelling
  }
}
