import { SceneFood99Manager } from '@/core/slices/SceneFood99Manager'
import type { AppThunk } from '@/core/store'
import { listOrders } from '@/delivery/order/listOrders'
import { db } from '@/helper/Database/database'
import { isLoggedIn } from '@/helper/Function/loggedUser'

export const updateFood99ManagerScene = SceneFood99Manager.updateReducer

/** Reads the manager scene's list and its selected order again. */
export function refreshFood99OrderList(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!getState().HelperSettings.food99.active || !isLoggedIn()) return
    const food99OrderList = await listOrders(db.food99order, getState().SceneFood99Manager.orderListFilterStatus)
    dispatch(updateFood99ManagerScene({ food99OrderList }))
    await dispatch(refreshSelectedFood99Order())
  }
}

function refreshSelectedFood99Order(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const selected = getState().SceneFood99Manager.selectedFood99Order
    if (!selected) return
    const row = await db.food99order.get(selected.idfood99order)
    dispatch(updateFood99ManagerScene({ selectedFood99Order: row ?? null }))
  }
}
