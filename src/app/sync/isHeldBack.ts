import type { AppState } from '@/core/store'
import { isCriticalWriteInProgress } from '@/helper/Database/criticalWrite'

/** A sale is open, or something is being written that must not be interleaved: synchronization can wait, both can't. */
export function isHeldBack({ SceneSale, HelperSettings }: AppState): boolean {
  const isSelling = SceneSale.saleInitialized && HelperSettings.synchronization.blockSyncWhenOperating
  return isSelling || isCriticalWriteInProgress()
}
