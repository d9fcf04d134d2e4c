import type { FileEncoding } from '@shell/channels'
import { requestShell } from '@/core/shell'
import { isDesktopShell } from './platform'

const ANDROID_FOLDER = 'Quenvar/'

/** The content of a file of the program's folder, null when there is none. */
export async function readLocalFile(name: string): Promise<string | null> {
  if (isDesktopShell()) return requestShell('read_file', { path: name })
  try {
    return (await globalThis.android?.readFile(ANDROID_FOLDER + name)) ?? null
  } catch {
    return null // the device tells a missing file by failing
  }
}

let lastChange: Promise<unknown> = Promise.resolve()

/** Files change one after the other, in the order of the calls: a late write never brings a deleted file back. */
function inOrder<Result>(change: () => Promise<Result>): Promise<Result> {
  const result = lastChange.then(change)
  lastChange = result.catch(() => undefined) // the caller has the failure
  return result
}

/**
 * Writes a file of the program's folder, whole or appended to what is there, and answers its path. Rejects when the
 * disk refuses it.
 */
export function writeLocalFile(
  name: string,
  text: string,
  encoding: FileEncoding = name.endsWith('.zip') ? 'latin1' : 'utf8',
  append = false,
): Promise<string | undefined> {
  return inOrder(async () => {
    if (isDesktopShell()) return requestShell('write_file', { path: name, text, encoding, append })
    if (!append) await globalThis.android?.writeFile(ANDROID_FOLDER + name, text)
    return undefined
  })
}

/** Deletes a file of the program's folder; a failure is only logged. */
export async function deleteLocalFile(name: string): Promise<void> {
  try {
    await inOrder(async () => {
      if (isDesktopShell()) await requestShell('delete_file', { path: name })
      else await globalThis.android?.deleteFile(ANDROID_FOLDER + name)
    })
  } catch (error) {
    console.error(`Não foi possível remover o arquivo temporário ${name}:`, error)
  }
}
