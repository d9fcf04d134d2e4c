import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { lineFields } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_CHOOSING_PRODUCT_FIELD_TO_EDIT } from '@/type/sale'

/** Asks for the permission to change a line, and then what to change on it. */
export function askLineEdit(index: number): AppThunk {
  return dispatch => {
    dispatch(
      askPermission('can_edit_product_on_sale', user =>
        dispatch(
          updateSaleReducer({
            saleStatus: STATUS_CHOOSING_PRODUCT_FIELD_TO_EDIT,
            selectedProductListIndex: index,
            selectedProductEditingPermissionUser: user,
            ...lineFields(''),
          }),
        ),
      ),
    )
  }
}
