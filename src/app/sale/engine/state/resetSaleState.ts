import type { AppThunk } from '@/core'
import type { SceneSaleState } from '@/type/SceneSale'

export interface ResetSaleOptions extends Partial<SceneSaleState> {
  /** Builds the new sale only: nothing that the old one held outside the record is released. */
  skipSideEffects?: boolean
  /** Gives the service order back to the Portal. */
  releaseServiceOrderReservation?: boolean
  /** Ends only when everything that the old sale held is released. */
  waitForRelease?: boolean
}

/** Starts a new sale. */
export function resetSaleState(_options: ResetSaleOptions = {}): AppThunk<Promise<void>> {
  throw new Error('resetSaleState is not filled in yet')
}
