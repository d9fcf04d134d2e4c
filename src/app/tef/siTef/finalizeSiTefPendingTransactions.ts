import type { AppThunk } from '@/core/store'
import { isDesktopShell } from '@/helper/Function/platform'
import { discardSiTefRolledBackPayments } from './discardSiTefRolledBackPayments'
import { createFiscalRecord, type FiscalRecord, markSaleRecordAbandoned, readSaleRecord } from './fiscalRecords'
import { createSiTefClient } from './SiTefClient'
import { SITEF_FUNCTION } from './SiTefConversation'
import { isSiTefLockHeld, runWithSiTefLock } from './siTefLock'

/** Tells for each transaction left open whether its sale exists, so that it is confirmed and not undone. */
export type TefConfirmationFilter = (transaction: FiscalRecord) => boolean

let running: Promise<number> | null = null

/** Settles what the library still holds open, takes undone cards out of the sale, and answers how many records it undid. */
export function finalizeSiTefPendingTransactions(
  shouldConfirm: TefConfirmationFilter | null = null,
): AppThunk<Promise<number>> {
  return async dispatch => {
    // A sale that was begun in this run holds the lock, and is on the screen again: its cards are no leftovers.
    if (!isDesktopShell() || isSiTefLockHeld()) return 0
    running ??= runWithSiTefLock(() => dispatch(settle(shouldConfirm)))
      .catch(async error => {
        // The record may hold an approval that the power cut kept from the sale: no further card may confirm it.
        await markSaleRecordAbandoned()
        throw error
      })
      .finally(() => {
        running = null
      })
    return running
  }
}

function settle(shouldConfirm: TefConfirmationFilter | null): AppThunk<Promise<number>> {
  return async (dispatch, getState) => {
    const client = await createSiTefClient(getState(), dispatch)
    const transactionData = createFiscalRecord()
    const { pendingTransactions = [] } = await client.iniciaFuncaoSiTefInterativo(SITEF_FUNCTION.pending, '', {
      transactionData,
    })
    await client.finalizaFuncaoSiTefInterativo(true, transactionData)

    let undone = 0
    for (const transaction of pendingTransactions) {
      const confirm = shouldConfirm?.(transaction) === true
      await client.finalizaFuncaoSiTefInterativo(confirm, transaction)
      if (!confirm) undone += 1
    }
    const record = readSaleRecord()
    if (record && shouldConfirm?.(record)) await client.confirmSaleRecord()
    else await dispatch(discardSiTefRolledBackPayments('ao abrir o PDV', await client.undoSaleRecord()))
    return undone
  }
}
