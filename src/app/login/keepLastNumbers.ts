/*
 * Compares the signal in the database with a mark that the shell keeps outside it, and raises the
 * sale, budget and fiscal numbers when the mark is newer. Without a shell or a readable mark
 * nothing changes.
 */
import { hasShell, requestShell } from '@/core/shell'
import type { AppThunk } from '@/core/store'
import { raiseNextNumber } from '@/fiscal/fiscalNumbering'
import { db } from '@/helper/Database/database'
import { raiseSeriesNumbers } from '@/helper/Database/seriesNumbers'
import { saveSettings } from '@/helper/Function/settings/saveSettings'

/** Where older data were put back, the numbers go on: what was sold since stands on receipts. */
export function keepLastNumbers(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const mark = await readDataMark()
    const signal = Number((await db.meta.get('lastSignal'))?.value) || 0
    // A database without lastSignal counts as 0, so a mark with any positive signal is newer.
    // Equal signals mean that nothing was lost.
    if (!mark || signal >= mark.signal) return
    if (mark.seriesNumbers) await raiseSeriesNumbers(mark.seriesNumbers)
    const { nextNumber, nextBudgetNumber = 0 } = mark
    // Budget numbers go up, never down: 12 replaces 9 but not 15.
    if (nextBudgetNumber > Number(getState().HelperSettings.budget.nextBudgetNumber)) {
      await dispatch(saveSettings({ budget: { nextBudgetNumber } }))
    }
    dispatch(raiseNextNumber('65', nextNumber))
  }
}

async function readDataMark() {
  if (!hasShell()) return null
  return requestShell('read_data_mark').catch(error => {
    console.error('Os últimos números anotados fora dos dados não foram lidos:', error)
    return null
  })
}
