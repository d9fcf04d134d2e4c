import type { PageHost } from '@shell/channels'
import { writeBrowserStorage } from './browserStorage'
import { hasShell, requestShell, sendToShell, startRecord } from './shell'

const shellHost: PageHost = {
  start: startRecord,
  writeStorage: change => sendToShell('storage_write', change),
  flushStorage: () => requestShell('flush_storage_data'),
  evaluateCommand: command => requestShell('evaluate_command', { command }),
  evaluateSignedCommand: command => requestShell('evaluate_signed_command', command),
}

/** A plain browser keeps the data; all else is refused, as the shell is not there. */
const browserHost: PageHost = { ...shellHost, writeStorage: writeBrowserStorage, flushStorage: async () => {} }

export function getPageHost(): PageHost {
  return hasShell() ? shellHost : (globalThis.android ?? browserHost)
}
