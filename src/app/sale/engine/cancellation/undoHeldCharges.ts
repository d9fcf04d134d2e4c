import type { AppThunk } from '@/core/store'
import { finalizeTefTransaction } from '@/tef/heldTransactions'
import type { SiTefCharge } from '@/tef/siTef/fiscalRecords'
import { describeTefFailure } from '@/tef/TefCardResult'
import type { Reversal } from './reverseTefPayment'

/**
 * A SiTef client holds charges open until their sale is confirmed, and undoes them together. Those that `undone` does not
 * name were confirmed before: they can only be reversed one by one.
 */
export function undoHeldCharges(): AppThunk<Promise<Reversal & { undone: SiTefCharge[] }>> {
  return async (dispatch, getState) => {
    try {
      return { outcome: 'reversed', undone: await finalizeTefTransaction(getState(), dispatch, false) }
    } catch (error) {
      return { outcome: 'unknown', message: describeTefFailure(error), undone: [] }
    }
  }
}
