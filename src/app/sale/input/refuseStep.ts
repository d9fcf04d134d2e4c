import { startleHand } from '@/core/keyboard/keyRoad'
import type { AppThunk } from '@/core/store'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** The hand goes on as if the key had been taken: what it types for the next question would be a product of this sale. */
export function refuseStep(interactiveError: string): AppThunk<unknown> {
  startleHand()
  return updateSaleReducer({ interactiveError })
}
