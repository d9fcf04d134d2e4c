/*
 * Reloads a manager scene's order list and its selected order from the local database into the
 * store. The two exported thunks differ only in the table, scene fields and update actions that
 * they hand to one generic thunk. It shows the list first and the selected row after it, and does
 * nothing while the marketplace is inactive or nobody is logged in.
 */
import type { Table } from 'dexie'
import { SceneFood99Manager } from '@/core/slices/SceneFood99Manager'
import { SceneIFoodManager } from '@/core/slices/SceneIFoodManager'
import type { AppState, AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { isLoggedIn } from '@/helper/Function/loggedUser'
import { getOrderId, listOrders, type OrderRow } from './listOrders'

export const updateIFoodManagerScene = SceneIFoodManager.updateReducer
export const updateFood99ManagerScene = SceneFood99Manager.updateReducer

export const refreshIFoodOrderList = () =>
  refreshOrderList(
    'ifood',
    db.ifoodorder,
    ({ SceneIFoodManager: scene }) => [scene.orderListFilterStatus, scene.selectedIFoodOrder],
    ifoodOrderList => updateIFoodManagerScene({ ifoodOrderList }),
    selectedIFoodOrder => updateIFoodManagerScene({ selectedIFoodOrder }),
  )

export const refreshFood99OrderList = () =>
  refreshOrderList(
    'food99',
    db.food99order,
    ({ SceneFood99Manager: scene }) => [scene.orderListFilterStatus, scene.selectedFood99Order],
    food99OrderList => updateFood99ManagerScene({ food99OrderList }),
    selectedFood99Order => updateFood99ManagerScene({ selectedFood99Order }),
  )

/** Reads a manager scene's list and its selected order again. */
function refreshOrderList<Row extends OrderRow>(
  marketplace: 'ifood' | 'food99',
  table: Table<Row, string>,
  readScene: (state: AppState) => [status: string, selected: Row | null],
  showList: (rows: Row[]) => AppThunk,
  showSelected: (row: Row | null) => AppThunk,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!getState().HelperSettings[marketplace].active || !isLoggedIn()) return
    dispatch(showList(await listOrders(table, readScene(getState())[0])))
    // The scene is read anew because another order may have been selected while the list was
    // loading; the earlier state would bring the old selection back.
    const [, selected] = readScene(getState())
    // A selected row that is gone from the table becomes null, which clears the selection.
    if (selected) dispatch(showSelected((await table.get(getOrderId(selected))) ?? null))
  }
}
