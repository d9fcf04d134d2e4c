import type { AppThunk } from '@/core/store'
import { isPayGoLastTransactionFinished } from '@/tef/intPos/lastTransaction'
import {
  finalizeSiTefPendingTransactions,
  type TefConfirmationFilter,
} from '@/tef/siTef/finalizeSiTefPendingTransactions'
import { readSaleRecord } from '@/tef/siTef/fiscalRecords'

/**
 * Settles what the TEF client left open. `shouldConfirm` tells for each transaction whether its sale exists, so that
 * it is confirmed and not undone. A SiTef client answers how many transactions it undid, any other whether all is well.
 */
export function resolvePendingTefTransactions(
  shouldConfirm: TefConfirmationFilter | null = null,
): AppThunk<Promise<boolean | number>> {
  return async (dispatch, getState) => {
    // A payment method may charge through SiTef on a terminal whose own model is another.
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
