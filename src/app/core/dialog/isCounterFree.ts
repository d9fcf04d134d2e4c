import type { AppState } from '@/core/store'
import { getCurrentRoute, isSaleScene } from '@/helper/Function/screen'
import { isSaleEmpty } from '@/sale/state/salePredicates'
import { STATUS_WAITING_PRESALE_IDENTIFICATOR } from '@/type/sale'
import { isForGuests } from '@/type/saleModels'

export const isGuestScreen = ({ HelperSettings }: AppState) => isSaleScene() && isForGuests(HelperSettings.general)

/** Nobody is being served, asked or waited for, and the screen is the staff's. */
export function isCounterFree(state: AppState): boolean {
  const { SceneSale: sale, HelperValueGetter: entry } = state
  const isResting = !sale.saleInitialized && (!isSaleScene() || isSaleEmpty(sale))
  // Where comandas alone are sold, the touch counter waits for the next one in an empty keypad.
  const isForComanda = sale.saleStatus === STATUS_WAITING_PRESALE_IDENTIFICATOR && isSaleScene()
  const isAsked =
    // Whoever counts the drawer goes from amount to amount with Enter.
    getCurrentRoute() === 'CashierOpenClose' ||
    sale.loading ||
    sale.bleedGate ||
    sale.showingAdminMenu ||
    sale.showingDocumentFinder ||
    sale.tefCancelableWaiting ||
    sale.showRejectedSalesGate ||
    (entry.visible && !(isForComanda && entry.value === '')) ||
    // A finger is looking for its first letter.
    state.HelperKeyboard.visible ||
    state.HelperDialog.dialogs.length > 0 ||
    state.HelperAskPermission.visible ||
    state.HelperCashierMovement.visible ||
    state.HelperIFood.orderIdToRequestCancellation ||
    state.HelperLoading.show
  return isResting && !isAsked && !isGuestScreen(state)
}
