import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** Opens the menu of everything beside the sale. Whoever works here may: a screen that customers use asks who it is. */
export function openAdminMenu(askFirst = true): AppThunk {
  return dispatch => {
    const open = () => dispatch(updateSaleReducer({ showingAdminMenu: true }))
    if (askFirst) dispatch(askPermission('*', open))
    else open()
  }
}
