import { sendToShell, startRecord } from './shell'

/**
 * The application's local storage. It answers at once from memory; the shell puts each change on the disk within
 * milliseconds, where the browser's own would take up to a minute and lose the sale in a power cut.
 */
let values: Map<string, string> | undefined

function entries(): Map<string, string> {
  values ??= new Map(Object.entries(startRecord.storage))
  return values
}

export const storage = {
  getItem(key: string): string | null {
    return entries().get(key) ?? null
  },

  setItem(key: string, value: string): void {
    if (entries().get(key) === value) return
    entries().set(key, value)
    sendToShell('storage_write', { key, value })
  },

  removeItem(key: string): void {
    if (!entries().delete(key)) return
    sendToShell('storage_write', { key, value: null })
  },

  keys(): string[] {
    return [...entries().keys()]
  },

  clear(): void {
    for (const key of storage.keys()) storage.removeItem(key)
  },
}
