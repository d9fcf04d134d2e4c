import type { AppThunk } from '@/core/store'
import { finishSaleEarly } from '@/payment/finalize/postSale'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import type { KeyPress } from './keyPress'
import { leaveWithKey } from './leaveWithKey'

/** Begins the next sale with its first key. */
export function startSaleWithKey(press: KeyPress): AppThunk<Promise<unknown>> {
  return leaveWithKey(press, runSaleCommand(finishSaleEarly(), { locks: true }))
}
