/**
 * How far the sale under way has come, noted where no copy of the data reaches: an older copy of the stored sale bears a
 * seal that fits, and a hand may take all its files away.
 */

import type { SaleMark } from '@shell/channels'
import { flushStorage } from '@/core/flushStorage'
import { hasShell, requestShell } from '@/core/shell'
import { logFailure } from '@/helper/Function/report/logFailure'
import { sleep } from '@/helper/Function/sleep'

/** A quick scanner stores several states a second. */
const PAUSE_MS = 500

const noting = {
  latest: null as SaleMark | null,
  isRunning: false,
  /** Still what the program noted before it was closed. */
  isOfLastRun: true,
}

/** Notes the state that was just stored; null once no sale is under way. */
export function noteSale(mark: SaleMark | null): void {
  noting.latest = mark
  noting.isOfLastRun = false
  if (!hasShell() || noting.isRunning) return
  noting.isRunning = true
  writeLatest()
    .catch(error => logFailure('A venda em andamento não foi anotada fora dos dados:', error))
    .finally(() => {
      noting.isRunning = false
    })
}

async function writeLatest(): Promise<void> {
  let written: SaleMark | null | undefined
  while (written !== noting.latest) {
    written = noting.latest
    // A power cut may leave the mark behind the sale, never before it.
    await flushStorage()
    await requestShell('write_data_mark', { sale: written })
    await sleep(PAUSE_MS)
  }
}

/** How far the sale had come when the program was closed; null when none was under way. Answers once: then it is past. */
export async function takeMarkOfLastRun(): Promise<SaleMark | null> {
  if (!hasShell() || !noting.isOfLastRun) return null
  noting.isOfLastRun = false
  try {
    return (await requestShell('read_data_mark'))?.sale ?? null
  } catch (error) {
    logFailure('A última venda anotada fora dos dados não foi lida:', error)
    return null
  }
}
