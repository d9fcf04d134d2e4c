import type { AppThunk } from '@/core/store'
import { isPayGoLastTransactionFinished } from '@/tef/fileExchange/lastTransaction'
import {
  finalizeSiTefPendingTransactions,
  type TefConfirmationFilter,
} from '@/tef/siTef/finalizeSiTefPendingTransactions'
import { readSaleRecord } from '@/tef/siTef/fiscalRecords'

/**
 * Settles what the card client left open. The test tells for each transaction whether its sale exists and it must be
 * confirmed. A SiTef client answers how many transactions it undid, any other whether all is well.
 */
export function resolvePendingTefTransactions(
  shouldConfirm: TefConfirmationFilter | null = null,
): AppThunk<Promise<boolean | number>> {
  return async (dispatch, getState) => {
    // A method may charge through SiTef on a terminal of another model.
    switch (readSaleRecord() ? 'sitef' : getState().HelperSettings.tef.model) {
      case 'paygo':
        return isPayGoLastTransactionFinished()
      case 'sitef':
        return dispatch(finalizeSiTefPendingTransactions(shouldConfirm))
      default:
        return true
    }
  }
}
