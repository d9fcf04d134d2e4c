/** Whoever stood at a station that guests use has gone: what he left open is closed for the next one. */

import { useEffect } from 'react'
import { cancelAskPermission, updateAskPermissionReducer } from '@/core/permission/askPermission'
import { dialogRemove } from '@/core/slices/dialogQueue'
import { type AppState, type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { valueGetterHide } from '@/core/valueGetter/valueGetter'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { closeAdminMenu } from '@/sale/screen/dialog/adminMenuOptions'
import { watchIdleTime } from '@/sale/screen/screenSaver/watchIdleTime'
import { countActiveItems } from '@/sale/screen/selfCheckout/activeItems'
import { isPaymentStatus } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import * as is from '@/type/sale'
import { isForGuests } from '@/type/saleModels'
import { getStatusTraits } from '@/type/statuses'

/** The purchase is stored, and what may still be printed is asked. */
const RECEIPT_STATUSES: ReadonlySet<is.SaleStatus | null> = new Set([
  is.STATUS_CONFIRMING_DOCUMENT_PRINT,
  is.STATUS_CONFIRMING_WITHDRAWVIA_PRINT,
  is.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT,
  is.STATUS_WAITING_SCREEN_PRINTER,
])

/** Behind the search: whether the sale that was found there is cancelled, and why. */
const CANCELLATION_QUESTIONS: ReadonlySet<is.SaleStatus | null> = new Set([
  is.STATUS_CONFIRMING_PREVIOUS_SALE_CANCELATION,
  is.STATUS_CHOOSING_CANCELLATION_REASON,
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
  {
    isOpen: ({ SceneSale }) => SceneSale.askingAdminPassword,
    seconds: 60,
    leave: () => updateSaleReducer({ askingAdminPassword: false }),
    isExtended: true,
  },
  { isOpen: ({ SceneSale }) => SceneSale.showingAdminMenu, seconds: 60, leave: closeAdminMenu, isExtended: true },
  {
    isOpen: ({ HelperLoading, SceneSale: { saleStatus } }) =>
      getStatusTraits(saleStatus).asks === 'document' ||
      // Under the veil the answer was yes.
      (CANCELLATION_QUESTIONS.has(saleStatus) && !HelperLoading.show),
    seconds: 60,
    leave: abandonSale,
    isExtended: true,
  },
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

/** The question for a password, wherever nothing else ends by itself and takes it along. */
const LEFT_PROMPT: Absence = {
  isOpen: ({ HelperAskPermission }) => HelperAskPermission.visible,
  seconds: 60,
  leave: leavePrompt,
  isExtended: true,
}

/** The one clock of the stations that guests use. */
export function useAbsence() {
  const dispatch = useAppDispatch()
  const absence = useAppState(findAbsence)
  const seconds = useAppState(state => getSeconds(absence, state))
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
  const absence = ABSENCES.find(({ isOpen }) => isOpen(state))
  return LEFT_PROMPT.isOpen(state) && !getSeconds(absence, state) ? LEFT_PROMPT : absence
}

function getSeconds(absence: Absence | undefined, { HelperSettings: { general } }: AppState) {
  return typeof absence?.seconds === 'string' ? parsePositiveNumber(general[absence.seconds]) : absence?.seconds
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

function leavePrompt(): AppThunk {
  return (dispatch, getState) => {
    dispatch(cancelAskPermission())
    // The one behind an unknown product opens again when it is refused. Without goods below it, it would only stop others.
    const isCartEmpty = countActiveItems(getState().SceneSale.productList) === 0
    if (isCartEmpty) dispatch(updateAskPermissionReducer({ visible: false }))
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
    // A CPF that is half typed would go to the next guest.
    dispatch(valueGetterHide())
    dispatch(updateAskPermissionReducer({ visible: false }))
    const questions = getState().HelperDialog.dialogs.filter(({ belongsToSale }) => belongsToSale)
    await dispatch(resetSaleState())
    // On a table the questions would stay for him, too.
    for (const { dialogId } of questions) dispatch(dialogRemove(dialogId))
  }
}
