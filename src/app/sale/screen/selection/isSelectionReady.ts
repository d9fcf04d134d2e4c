import type { AppState } from '@/core/store'
import {
  type SaleStatus,
  STATUS_SEARCHING_PRODUCT,
  STATUS_SEARCHING_PRODUCT_CONSULTING,
  STATUS_WAITING_CONSULT_PRICE,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'

const STATUSES: ReadonlySet<SaleStatus | null> = new Set([
  STATUS_WAITING_PRODUCT,
  STATUS_SEARCHING_PRODUCT,
  STATUS_WAITING_CONSULT_PRICE,
  STATUS_SEARCHING_PRODUCT_CONSULTING,
])

/** Whether products can be touched and typed: the sale waits for one, and nothing stands in front. */
export function isSelectionReady(state: AppState): boolean {
  return (
    STATUSES.has(state.SceneSale.saleStatus) &&
    !state.SceneSale.showingAdminMenu &&
    state.HelperDialog.dialogs.length === 0 &&
    !state.HelperAskPermission.visible &&
    !state.HelperValueGetter.visible
  )
}
