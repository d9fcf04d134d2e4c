/** Whoever stood at a station that guests use has gone: what he left open is closed for the next one. */

import { useEffect } from 'react'
import { cancelAskPermission, updateAskPermissionReducer } from '@/core/permission/askPermission'
import { dialogHide } from '@/core/slices/dialogQueue'
import { type AppState, type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { valueGetterHide } from '@/core/valueGetter/valueGetter'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isSaleCommandRunning } from '@/sale/engine/state/runSaleCommand'
import { watchIdleTime } from '@/sale/screen/screenSaver/watchIdleTime'
import { countActiveItems } from '@/sale/screen/selfCheckout/activeItems'
import { isPaymentStatus } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'
import { isForGuests } from '@/type/saleModels'
import { getStatusTraits } from '@/type/statuses'

/** What the administrative menu leads to, and where the guest goes on when it is left there. */
const STAFF_STATUSES = new Map<is.SaleStatus | null, is.SaleStatus>([
  [is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION, is.STATUS_WAITING_PRODUCT],
  [is.STATUS_VIEWING_DOCUMENT_RELOAD, is.STATUS_WAITING_PRODUCT],
  [is.STATUS_CHOOSING_CANCELLATION_REASON, is.STATUS_WAITING_PRODUCT],
  [is.STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION, is.STATUS_WAITING_PRODUCT],
  [is.STATUS_WAITING_PRODUCT_DISCOUNT_VALUE, is.STATUS_WAITING_PRODUCT],
  [is.STATUS_WAITING_SALE_DISCOUNT, is.STATUS_WAITING_PAYMENT_METHOD],
])

/** The purchase is stored, and what may still be printed is asked. */
const RECEIPT_STATUSES: ReadonlySet<is.SaleStatus | null> = new Set([
  is.STATUS_CONFIRMING_DOCUMENT_PRINT,
  is.STATUS_WAITING_SCREEN_PRINTER,
])

interface Absence {
  isOpen: (state: AppState) => boolean
  /** How long it may stand, or the setting that tells it; an empty one is for ever. */
  seconds: number | 'secondsToCancelSaleWithProducts' | 'secondsToCancelSaleWithoutProducts'
  leave: () => AppThunk<unknown>
  /** Each key and touch begins the time anew, and not only the next step of the sale. */
  isExtended?: true
}

/** The first that is open counts. */
const ABSENCES: readonly Absence[] = [
  { isOpen: isStaffAsked, seconds: 60, leave: cancelAskPermission },
  { isOpen: isStaffAtWork, seconds: 60, leave: closeStaffWork, isExtended: true },
  {
    isOpen: ({ SceneSale }) => SceneSale.saleStatus === is.STATUS_WAITING_CUSTOMER_EMAIL,
    seconds: 60,
    leave: resetSaleState,
    isExtended: true,
  },
  { isOpen: ({ SceneSale }) => RECEIPT_STATUSES.has(SceneSale.saleStatus), seconds: 20, leave: resetSaleState },
  {
    isOpen: state => isShopping(state) && countActiveItems(state.SceneSale.productList) > 0,
    seconds: 'secondsToCancelSaleWithProducts',
    leave: abandonSale,
  },
  { isOpen: isShopping, seconds: 'secondsToCancelSaleWithoutProducts', leave: abandonSale },
]

/** The one clock of the stations that guests use. */
export function useAbsence() {
  const dispatch = useAppDispatch()
  const absence = useAppState(findAbsence)
  const seconds = useAppState(({ HelperSettings: { general } }) =>
    typeof absence?.seconds === 'string' ? parsePositiveNumber(general[absence.seconds]) : absence?.seconds,
  )
  const step = useAppState(
    ({ SceneSale: sale }) =>
      `${sale.saleStatus} ${countActiveItems(sale.productList)} ${sale.selectedCategory?.idcategory}`,
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step begins the time anew
  useEffect(() => {
    if (!absence || !seconds) return
    return watchIdleTime(seconds * 1000, () => dispatch(absence.leave()), absence.isExtended === true)
  }, [dispatch, absence, seconds, step])
}

export function findAbsence(state: AppState): Absence | undefined {
  if (!isForGuests(state.HelperSettings.general)) return undefined
  return ABSENCES.find(({ isOpen }) => isOpen(state))
}

/** Anybody may touch the way to the staff's menu, and go. At a purchase the guest waits for the attendant whom he called. */
function isStaffAsked({ HelperSettings, HelperAskPermission, SceneSale }: AppState): boolean {
  const isPurchase = HelperSettings.general.saleModel === is.SALEMODEL_SELFCHECKOUT && SceneSale.saleInitialized
  return HelperAskPermission.visible && !isPurchase
}

const isDocumentSearch = (status: is.SaleStatus | null) => getStatusTraits(status).asks === 'document'

/** Something stands open that only an attendant may use. */
function isStaffAtWork({ SceneSale: { askingAdminPassword, showingAdminMenu, saleStatus } }: AppState): boolean {
  return askingAdminPassword || showingAdminMenu || isDocumentSearch(saleStatus) || STAFF_STATUSES.has(saleStatus)
}

/** A guest has begun, and neither pays nor waits for the scale. */
function isShopping({ HelperSettings, SceneSale: sale }: AppState): boolean {
  const isWeighing =
    sale.saleStatus === is.STATUS_SECURITY_BALANCE_GRACE || sale.saleStatus === is.STATUS_SECURITY_BALANCE_VERIFYING
  return (
    HelperSettings.general.saleModel === is.SALEMODEL_SELFCHECKOUT &&
    sale.saleInitialized &&
    sale.paymentList.length === 0 &&
    !isPaymentStatus(sale.saleStatus) &&
    !isWeighing
  )
}

/** The next guest must not cancel a sale, nor give himself a discount. A purchase that was begun goes on. */
function closeStaffWork(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { saleInitialized, saleStatus } = getState().SceneSale
    // A cancellation that is being carried out ends by itself.
    if (isSaleCommandRunning(getState) || getState().HelperLoading.show) return
    if (!saleInitialized) return dispatch(abandonSale())
    dispatch(closeQuestions())
    const guestStatus = isDocumentSearch(saleStatus) ? is.STATUS_WAITING_PRODUCT : STAFF_STATUSES.get(saleStatus)
    await dispatch(
      updateSaleReducer({
        askingAdminPassword: false,
        showingAdminMenu: false,
        saleStatus: guestStatus ?? saleStatus,
      }),
    )
  }
}

/** Goods that the guest scanned and did not buy are recorded. */
function abandonSale(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { productList, saleStatus } = getState().SceneSale
    if (countActiveItems(productList) > 0) {
      void registerSuspiciousAction('selfcheckout-abandoned-sale', {
        productList,
        balanceMismatch: saleStatus === is.STATUS_SECURITY_BALANCE_MISMATCH,
        balanceRemoved: saleStatus === is.STATUS_SECURITY_BALANCE_REMOVED,
      })
    }
    dispatch(closeQuestions())
    await dispatch(resetSaleState())
  }
}

function closeQuestions(): AppThunk {
  return (dispatch, getState) => {
    dispatch(valueGetterHide())
    dispatch(updateAskPermissionReducer({ visible: false }))
    for (const _dialog of getState().HelperDialog.dialogs) dispatch(dialogHide())
  }
}
