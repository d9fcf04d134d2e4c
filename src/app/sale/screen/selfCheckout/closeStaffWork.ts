import { updateAskPermissionReducer } from '@/core/permission/askPermission'
import { dialogHide } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { valueGetterHide } from '@/core/valueGetter/valueGetter'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isSaleCommandRunning } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'

/** What the administrative menu leads to, and where the guest goes on when it is left there. */
const GUEST_STATUSES = new Map<is.SaleStatus | null, is.SaleStatus>([
  [is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION, is.STATUS_WAITING_PRODUCT],
  [is.STATUS_VIEWING_DOCUMENT_RELOAD, is.STATUS_WAITING_PRODUCT],
  [is.STATUS_CHOOSING_CANCELLATION_REASON, is.STATUS_WAITING_PRODUCT],
  [is.STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION, is.STATUS_WAITING_PRODUCT],
  [is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE, is.STATUS_WAITING_PRODUCT],
  [is.STATUS_WAITING_SALE_DISCOUNT, is.STATUS_WAITING_PAYMENT_METHOD],
])

/** Without a purchase of the guest's own, this is the copy of another one's receipt. */
const RECEIPT_STATUSES: readonly (is.SaleStatus | null)[] = [
  is.STATUS_WAITING_SCREEN_PRINTER,
  is.STATUS_WAITING_CUSTOMER_EMAIL,
]

const isDocumentSearch = (status: is.SaleStatus | null) => getStatusTraits(status).asks === 'document'

/** Whether something stands open that only an attendant may use. */
export function isStaffAtWork({ SceneSale: { showingAdminMenu, saleStatus, idDocument } }: AppState): boolean {
  const isCopy = !idDocument && RECEIPT_STATUSES.includes(saleStatus)
  return showingAdminMenu || isDocumentSearch(saleStatus) || GUEST_STATUSES.has(saleStatus) || isCopy
}

/** The attendant has gone: the next guest must not cancel a sale, nor give himself a discount. */
export function closeStaffWork(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { saleInitialized, saleStatus } = getState().SceneSale
    // A cancellation that is being carried out ends by itself.
    if (isSaleCommandRunning(getState) || getState().HelperLoading.show) return
    dispatch(valueGetterHide())
    dispatch(updateAskPermissionReducer({ visible: false }))
    for (const _dialog of getState().HelperDialog.dialogs) dispatch(dialogHide())
    if (!saleInitialized) return dispatch(resetSaleState())
    await dispatch(
      updateSaleReducer({
        showingAdminMenu: false,
        saleStatus: isDocumentSearch(saleStatus)
          ? is.STATUS_WAITING_PRODUCT
          : (GUEST_STATUSES.get(saleStatus) ?? saleStatus),
      }),
    )
  }
}
