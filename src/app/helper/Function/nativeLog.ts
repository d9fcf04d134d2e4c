/*
 * Passes log lines to an Android device and reads its logs back. Writing is not awaited and
 * reports a failure on the console; the reading and copying functions go through `askDevice`,
 * which turns a failure into a text for the user.
 */
import { hideSecrets } from '@/helper/Function/settings/hideSecrets'
import type { NativeLogLevel } from './android'
import { getErrorMessage } from './errors'

/** Writes a line to the log of an Android device. Never fails its caller. */
export function writeNativeLog(message: string, level: NativeLogLevel = 'INFO'): void {
  // Without a device the optional call skips the whole chain, `catch` included. Secrets are hidden
  // before the message leaves the page.
  globalThis.android
    ?.writeLog({ level, message: hideSecrets(message) })
    .catch((error: unknown) => console.error('Erro ao enviar log nativo.', error))
}

/**
 * `ask` is called inside the `try`, so that a call that throws at once is caught like a promise
 * that rejects.
 */
async function askDevice<Answer>(question: string, ask: () => Answer): Promise<Awaited<Answer> | string> {
  try {
    return await ask()
  } catch (error) {
    return `Erro ao ${question} do Android: ${getErrorMessage(error)}`
  }
}

export function readNativeLogs(): Promise<string | undefined> {
  return askDevice('ler logs', () => globalThis.android?.readLogs())
}

export function readNativeLastCrash(): Promise<string | undefined> {
  return askDevice('ler último crash', () => globalThis.android?.readLastCrash())
}

/** Answers what to tell whoever asked for the copy. */
export function copyNativeLogsToDownloads(): Promise<string> {
  return askDevice('copiar logs para downloads', async () => {
    await globalThis.android?.copyLogToDownloads()
    return 'Os logs foram copiados para os downloads do aparelho.'
  })
}
