import type { ShellRequestName, ShellRequests } from '@shell/channels'
import { requestShell } from '@/core/shell'
import { getErrorMessage } from '@/helper/Function/errors'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { isWindowsDesktopShell } from './isBackupRecoveryEnabled'

interface FailureLog {
  /** The local log's category: the operation's name. */
  operation: string
  text: string
  /** Tells support as well. */
  report?: (message: string) => void
}

/** Asks the shell; the fallback off the Windows desktop and after a failure, which is logged. */
export async function askSnapshotShell<Name extends ShellRequestName, Fallback>(
  name: Name,
  fallback: Fallback,
  failure: FailureLog,
  ...data: Parameters<ShellRequests[Name]>
): Promise<ReturnType<ShellRequests[Name]> | Fallback> {
  if (!isWindowsDesktopShell()) return fallback
  try {
    return await requestShell(name, ...data)
  } catch (error) {
    const message = `${failure.text}: ${getErrorMessage(error)}`
    writeLocalLog(failure.operation, null, message)
    failure.report?.(message)
    return fallback
  }
}
