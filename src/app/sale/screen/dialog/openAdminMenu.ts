import { type AppThunk, askPermission } from '@/core'
import { updateSaleReducer } from '@/sale/engine'

/** Opens the menu of everything beside the sale. Whoever works here may: a screen that customers use asks who it is. */
export function openAdminMenu(askFirst = true): AppThunk {
  return dispatch => {
    const open = () => dispatch(updateSaleReducer({ showingAdminMenu: true }))
    if (askFirst) dispatch(askPermission('*', open))
    else open()
  }
}
