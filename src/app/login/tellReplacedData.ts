/*
 * Detects at start that the local data are older than what this terminal had already reached, and
 * repairs what must not go backwards. The evidence is either a snapshot key left in storage or a
 * mark, read through the shell, whose signal is ahead of the database's. Numbering is raised
 * first, then the event is reported, the key is removed and the operator is told.
 */
import { RESTORED_SNAPSHOT_KEY } from '@shell/channels'
import { hasShell, requestShell } from '@/core/shell'
import { dialogShow } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { raiseNextNumber } from '@/fiscal/fiscalNumbering'
import { db } from '@/helper/Database/database'
import { dbUpdateLastSignal } from '@/helper/Database/dbUpdateLastSignal'
import { raiseSeriesNumbers } from '@/helper/Database/seriesNumbers'
import { dateLibrary } from '@/helper/Function/dates'
import { reportError } from '@/helper/Function/report/reportError'
import { saveSettings } from '@/helper/Function/settings/saveSettings'

/**
 * Older data take the latest sales away, whoever put them back: the shell from a snapshot, or a hand that copied files.
 * The operator is told, and the error reports have it.
 */
export function tellReplacedData(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const snapshot = storage.getItem(RESTORED_SNAPSHOT_KEY)
    const mark = await readDataMark()
    // A missing or unreadable signal counts as 0, which is behind any positive mark.
    const signal = Number((await db.meta.get('lastSignal'))?.value) || 0
    // Without a snapshot key the signals decide: 1000 in the database against a mark of 2000 goes
    // on, equal signals stop here. With the key the rest runs even if no mark could be read.
    if (snapshot === null && (mark === null || signal >= mark.signal)) return

    // What was sold since stands on receipts, and its numbers are not given again.
    if (mark?.seriesNumbers) await raiseSeriesNumbers(mark.seriesNumbers)
    const { nextNumber = 0, nextBudgetNumber = 0 } = mark ?? {}
    // Only ever raised: a mark of 50 against a setting of 80 changes nothing, and neither does a
    // missing mark, which counts as 0.
    if (nextBudgetNumber > Number(getState().HelperSettings.budget.nextBudgetNumber)) {
      await dispatch(saveSettings({ budget: { nextBudgetNumber } }))
    }
    // Built before the fiscal number is raised, so the report shows the number found in the old
    // data beside the one from the mark.
    const details = {
      snapshot,
      dataFrom: toTime(signal),
      dataUntil: toTime(mark?.signal),
      nextNumber: Number(getState().HelperSettings.fiscal.nextDocumentNumber65) || null,
      lastNextNumber: nextNumber || null,
    }
    dispatch(raiseNextNumber('65', nextNumber))
    reportError('high', 'terminal-database', `Os dados locais voltaram no tempo: ${JSON.stringify(details)}`)
    // Removed only after the awaited number changes, so that a rejection there leaves the key for
    // another run.
    storage.removeItem(RESTORED_SNAPSHOT_KEY)
    await dbUpdateLastSignal().catch(error => console.error('O sinal do banco local não foi gravado:', error))
    const moment = signal ? `, de ${dateLibrary(signal).format('DD/MM/YYYY HH:mm')}` : ''
    dispatch(
      dialogShow({
        title: 'Os dados deste caixa foram trocados',
        text: `Este caixa abriu com uma cópia anterior dos seus dados${moment}. O que foi vendido depois dela pode faltar aqui e na conferência da gaveta.<br><br>Avise o responsável pela loja.`,
      }),
    )
  }
}

/**
 * A signal of 0 means unknown here, and the report gets null instead of a date in 1970.
 */
const toTime = (signal: number | undefined) => (signal ? new Date(signal).toISOString() : null)

/**
 * Null stands both for running without a shell and for a failed request, so only the snapshot key
 * can then show that data were replaced.
 */
async function readDataMark() {
  if (!hasShell()) return null
  return requestShell('read_data_mark').catch(error => {
    console.error('O último sinal anotado fora dos dados não foi lido:', error)
    return null
  })
}
