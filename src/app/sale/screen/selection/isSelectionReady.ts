import type { AppState } from '@/core/store'
import { getStatusTraits } from '@/type/statuses'

/** Whether products can be touched and typed: the sale waits for one, and nothing stands in front. */
export function isSelectionReady(state: AppState): boolean {
  return (
    getStatusTraits(state.SceneSale.saleStatus).asks === 'product' &&
    !state.SceneSale.showingAdminMenu &&
    state.HelperDialog.dialogs.length === 0 &&
    !state.HelperAskPermission.visible &&
    !state.HelperValueGetter.visible
  )
}
