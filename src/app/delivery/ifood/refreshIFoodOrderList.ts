/*
 * Copies the stored iFood orders into the manager scene: first the list under the current status
 * filter, then the selected order. With the integration inactive or nobody logged in, the scene is
 * left as it is.
 */
import { SceneIFoodManager } from '@/core/slices/SceneIFoodManager'
import type { AppThunk } from '@/core/store'
import { listOrders } from '@/delivery/order/listOrders'
import { db } from '@/helper/Database/database'
import { isLoggedIn } from '@/helper/Function/loggedUser'

export const updateIFoodManagerScene = SceneIFoodManager.updateReducer

/** Reads the manager scene's list and its selected order again. */
export function refreshIFoodOrderList(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!getState().HelperSettings.ifood.active || !isLoggedIn()) return
    const ifoodOrderList = await listOrders(db.ifoodorder, getState().SceneIFoodManager.orderListFilterStatus)
    dispatch(updateIFoodManagerScene({ ifoodOrderList }))
    await dispatch(refreshSelectedIFoodOrder())
  }
}

function refreshSelectedIFoodOrder(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Read after the list has loaded, so a selection made in the meantime is the one refreshed. If
    // its row is gone, the selection becomes null.
    const selected = getState().SceneIFoodManager.selectedIFoodOrder
    if (!selected) return
    const row = await db.ifoodorder.get(selected.idifoodorder)
    dispatch(updateIFoodManagerScene({ selectedIFoodOrder: row ?? null }))
  }
}
