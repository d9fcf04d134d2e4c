import { updateAskPermissionReducer } from '@/core/permission/askPermission'
import { dialogHide } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { valueGetterHide } from '@/core/valueGetter/valueGetter'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isPaymentStatus } from '@/sale/state/salePredicates'
import * as is from '@/type/sale'
import { countActiveItems } from './activeItems'
import { isStaffAtWork } from './closeStaffWork'

/** How long the sale may stand untouched before it counts as left behind; null for ever. */
export function getAbandonSeconds(state: AppState): number | null {
  const { SceneSale: sale, HelperSettings } = state
  const { general } = HelperSettings
  const { saleStatus } = sale
  const isWeighing =
    saleStatus === is.STATUS_SECURITY_BALANCE_GRACE || saleStatus === is.STATUS_SECURITY_BALANCE_VERIFYING
  const holdsMoney = sale.paymentList.length > 0 && !sale.idDocument
  if (!sale.saleInitialized || isPaymentStatus(saleStatus) || isWeighing || holdsMoney) return null
  // An attendant has a time of his own, which each key and touch begins anew.
  if (sale.askingAdminPassword || isStaffAtWork(state)) return null
  const hasLines = countActiveItems(sale.productList) > 0
  return parsePositiveNumber(
    hasLines ? general.secondsToCancelSaleWithProducts : general.secondsToCancelSaleWithoutProducts,
  )
}

/** The guest has gone. Goods that he scanned and did not buy are recorded. */
export function abandonSale(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { productList, saleStatus, idDocument } = getState().SceneSale
    if (!idDocument && countActiveItems(productList) > 0) {
      void registerSuspiciousAction('selfcheckout-abandoned-sale', {
        productList,
        balanceMismatch: saleStatus === is.STATUS_SECURITY_BALANCE_MISMATCH,
        balanceRemoved: saleStatus === is.STATUS_SECURITY_BALANCE_REMOVED,
      })
    }
    // The next guest finds none of his questions.
    dispatch(valueGetterHide())
    dispatch(updateAskPermissionReducer({ visible: false }))
    for (const _dialog of getState().HelperDialog.dialogs) dispatch(dialogHide())
    await dispatch(resetSaleState())
  }
}
