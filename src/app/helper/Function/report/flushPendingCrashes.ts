/*
 * Empties the shell's queue of process crashes into reports for the Portal, one at a time. Each
 * record leaves the queue only after its report was accepted, and the first refusal ends the run,
 * so the order holds and the rest stays queued for a later call. Failures end in the console and
 * never reach the caller.
 */
import type { CrashRecord } from '@shell/channels'
import { requestShell } from '@/core/shell'
import { estimateStorage } from '@/helper/Database/storageSpace'
import { isDesktopShell } from '@/helper/Function/platform'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { postReport } from './postReport'
import type { ReportLevel } from './reportError'

/** Sends the process crashes that the shell recorded while the application could not run, oldest first. */
export async function flushPendingCrashes(): Promise<void> {
  if (!isDesktopShell()) return
  try {
    const records = await requestShell('read_pending_crashes')
    if (records.length === 0) {
      await requestShell('remove_pending_crashes', { records }) // a file that holds no crash goes too
      return
    }
    // Measured once, at sending: it stands in the report beside what the record itself carries
    // from the crash.
    const storageNow = await estimateStorage()
    for (const record of records) {
      // Removal has to follow the sending: a stop between the two repeats a report, whereas the
      // reverse order would lose one.
      if (!(await sendCrash(record, storageNow))) return
      // The shell alone writes the queue: it may have added a crash meanwhile.
      await requestShell('remove_pending_crashes', { records: [record] })
    }
  } catch (error) {
    console.error('Erro ao enviar as quedas de processo para o Portal', error)
  }
}

async function sendCrash(record: CrashRecord, storageNow: unknown): Promise<boolean> {
  try {
    const report = {
      technicallevel: getCrashLevel(record),
      errortype: 'terminal-process-crash',
      errortext: describeCrash(record),
      stacktrace: JSON.stringify({ ...record, storageNow }),
    }
    requireAnswer(await postReport(report))
    return true
  } catch (error) {
    console.error('Falha ao enviar queda de processo para o Portal', error)
    return false
  }
}

/**
 * A child process is medium whatever the reason. For the rest the reason decides: "killed" gives
 * low, "crashed" gives high.
 */
function getCrashLevel({ kind, reason }: CrashRecord): ReportLevel {
  if (kind === 'child') return 'medium'
  return ['killed', 'clean-exit'].includes(reason) ? 'low' : 'high'
}

function describeCrash({ kind, reason, exitCode, url, serviceName }: CrashRecord): string {
  return kind === 'renderer'
    ? `Tela do PDV encerrada pelo sistema operacional (${reason}, código ${exitCode}) em ${url}`
    : `Serviço interno do aplicativo encerrado (${serviceName}: ${reason}, código ${exitCode})`
}
