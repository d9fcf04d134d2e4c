import { hasShell, requestShell } from '@/core/shell'
import { storage } from '@/core/storage'
import { isBackupRecoveryEnabled } from '@/helper/Database/backup/isBackupRecoveryEnabled'
import { triggerRecovery } from '@/helper/Database/backup/recovery'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { sleep } from '@/helper/Function/sleep'
import { db } from './database'
import { isPassingDatabaseError } from './databaseErrors'
import { readSeriesNumbers } from './seriesNumbers'

const RETRY_PAUSE_MS = 100

/**
 * Writes the canary, first into the database and then beside it: at the next start an older one in the database shows
 * that its data went back in time. The shell notes it too, where no copy of the data reaches: whoever puts an older copy
 * back replaces both. Fails when the database does not take it.
 */
export async function dbUpdateLastSignal(): Promise<void> {
  // Later than the last one, also when the clock was set back: that must neither look like older data nor hide them.
  const signal = Math.max(Date.now(), (Number(storage.getItem('lastSignal')) || 0) + 1)
  if (isBackupRecoveryEnabled()) await writeSignalOrRecover(signal)
  else await db.meta.put({ key: 'lastSignal', value: signal })
  storage.setItem('lastSignal', String(signal))
  if (!hasShell()) return
  const settings = getLocalSettings()
  const nextNumber = Number(settings.fiscal?.nextDocumentNumber65) || 0
  const nextBudgetNumber = Number(settings.budget?.nextBudgetNumber) || 0
  const write = async () =>
    requestShell('write_data_mark', {
      signal,
      nextNumber,
      nextBudgetNumber,
      seriesNumbers: await readSeriesNumbers(),
    })
  await write().catch(error => console.error('O último sinal não foi anotado fora dos dados:', error))
}

async function writeSignalOrRecover(signal: number): Promise<void> {
  const write = () => db.transaction('rw!', db.meta, () => db.meta.put({ key: 'lastSignal', value: signal }))
  try {
    await write()
    return
  } catch (error) {
    console.warn('O sinal do banco local não foi gravado; nova tentativa.', error)
  }
  await sleep(RETRY_PAUSE_MS)
  try {
    await write()
  } catch (error) {
    const message = getErrorMessage(error)
    reportError('high', 'terminal-database', `Canary falhou em dbUpdateLastSignal: ${message}`)
    if (!isPassingDatabaseError(error)) void triggerRecovery('canary')
    throw error
  }
}
