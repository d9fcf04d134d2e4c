import { requestShell } from '@/core/shell'
import { trustedNow, waitForPortalTime } from '@/helper/Function/clock/trustedNow'
import { dateLibrary, isIsoDate } from '@/helper/Function/dates'
import { writeLocalFile } from '@/helper/Function/localFiles'
import { oncePer } from '@/helper/Function/oncePer'
import { isAndroid, isDesktopShell } from '@/helper/Function/platform'
import { hideSecrets } from '@/helper/Function/settings/hideSecrets'

const DAYS_KEPT = 7
const DAY_MS = 86_400_000

const isRemovalDue = oncePer(3_600_000)

/**
 * Writes a line into the day's log of the category or, with a key, a file of its own for a bulky record. Never fails
 * its caller, who does not wait for the disk.
 */
export function writeLocalLog(category: string, key: string | null | undefined, text: string): void {
  const safeText = hideSecrets(text)
  if (isDesktopShell()) {
    writeToDisk(category, key, safeText, trustedNow()).catch(error => console.error('O log não foi gravado:', error))
  } else if (!isAndroid()) {
    console.info('LOG', category, key, safeText)
  }
}

async function writeToDisk(category: string, key: string | null | undefined, text: string, now: Date): Promise<void> {
  // Not awaited, so that the lines keep their order.
  if (isRemovalDue()) waitForPortalTime().then(removeOldDays)
  const day = `log/${now.toISOString().slice(0, 10)}`
  if (key) {
    await writeLocalFile(`${day}/${category}/${now.getTime()}-${key}-${crypto.randomUUID()}.log`, text)
  } else {
    await writeLocalFile(`${day}/${category}.log`, `[${dateLibrary(now).format('HH:mm:ss')}] ${text}\n`, 'utf8', true)
  }
}

/** A day's folder that can't be removed stays: the log matters more. */
async function removeOldDays(): Promise<void> {
  try {
    const now = trustedNow()
    const entries = (await requestShell('list_folder', { path: 'log' })) ?? []
    const isOld = (name: string) =>
      isIsoDate(name) && Math.trunc((now.getTime() - Date.parse(name)) / DAY_MS) > DAYS_KEPT
    for (const { name } of entries.filter(entry => isOld(entry.name))) {
      await requestShell('delete_file', { path: `log/${name}` })
    }
  } catch (error) {
    console.warn('Não foi possível remover os logs antigos:', error)
  }
}
