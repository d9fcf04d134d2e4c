/*
 * Holds the switch of the screen saver and the rule for when it may run. The rule does not look at
 * the switch itself, so the overlay can use it both to start the idle watch and to end a saver
 * that is already showing.
 */
import { HelperScreenSaver } from '@/core/slices/HelperScreenSaver'
import type { AppState, AppThunk } from '@/core/store'
import { isSaleEmpty } from '@/sale/state/salePredicates'
import { isCounter } from '@/type/saleModels'

export const activateScreenSaver = (): AppThunk => HelperScreenSaver.updateReducer({ active: true })
export const deactivateScreenSaver = (): AppThunk => HelperScreenSaver.updateReducer({ active: false })

/** The shop has pictures to show, and nothing at all is going on at this counter. */
export function isScreenSaverEligible(state: AppState): boolean {
  const { screenSaver, general } = state.HelperSettings
  if (!screenSaver.active || !screenSaver.images?.length || !isCounter(general)) return false
  const { SceneSale: sale } = state
  const isBusy =
    sale.loading ||
    sale.bleedGate ||
    sale.showingAdminMenu ||
    sale.showingDocumentFinder ||
    sale.tefCancelableWaiting ||
    sale.showRejectedSalesGate ||
    state.HelperDialog.dialogs.length > 0 ||
    state.HelperAskPermission.visible ||
    state.HelperValueGetter.visible ||
    state.HelperCashierMovement.visible ||
    state.HelperLoading.show
  // An empty sale is not enough: an open menu, dialog or loading notice over it also counts as
  // busy.
  return isSaleEmpty(sale) && !isBusy
}
