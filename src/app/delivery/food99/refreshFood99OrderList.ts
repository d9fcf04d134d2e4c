import { SceneFood99Manager } from '@/core/slices/SceneFood99Manager'
import type { AppThunk } from '@/core/store'
import { keepUnchangedRow, keepUnchangedRows, listOrders } from '@/delivery/order/listOrders'
import { db } from '@/helper/Database/database'
import { isLoggedIn } from '@/helper/Function/loggedUser'

export const updateFood99ManagerScene = SceneFood99Manager.updateReducer

/** Reads the manager scene's list and its selected order again. */
export function refreshFood99OrderList(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { orderListFilterStatus: filter } = getState().SceneFood99Manager
    if (!getState().HelperSettings.food99.active || !isLoggedIn()) return
    const rows = await listOrders(db.food99order, filter)
    const { orderListFilterStatus, food99OrderList } = getState().SceneFood99Manager
    // The operator chose another filter meanwhile, which has a refresh of its own.
    if (orderListFilterStatus !== filter) return
    dispatch(updateFood99ManagerScene({ food99OrderList: keepUnchangedRows(rows, food99OrderList) }))
    await dispatch(refreshSelectedFood99Order())
  }
}

export function refreshSelectedFood99Order(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const selected = getState().SceneFood99Manager.selectedFood99Order
    if (!selected) return
    const row = await db.food99order.get(selected.idfood99order)
    if (getState().SceneFood99Manager.selectedFood99Order?.idfood99order !== selected.idfood99order) return
    dispatch(updateFood99ManagerScene({ selectedFood99Order: row ? keepUnchangedRow(row, selected) : null }))
  }
}
