import { sendToShell, startRecord } from './shell'

/**
 * The application's local storage. It answers at once from memory; the shell puts each change on the disk within
 * milliseconds, where the browser's own would take up to a minute and lose the sale in a power cut.
 */
const values = new Map(Object.entries(startRecord.storage))

export const storage = {
  getItem(key: string): string | null {
    return values.get(key) ?? null
  },

  setItem(key: string, value: string): void {
    if (values.get(key) === value) return
    values.set(key, value)
    sendToShell('storage_write', { key, value })
  },

  removeItem(key: string): void {
    if (!values.delete(key)) return
    sendToShell('storage_write', { key, value: null })
  },

  keys(): string[] {
    return [...values.keys()]
  },

  clear(): void {
    for (const key of storage.keys()) storage.removeItem(key)
  },
}
