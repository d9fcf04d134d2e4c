import { sendToShell, startRecord } from './shell'

/**
 * The application's local storage. It answers at once from memory; the shell puts each change on the disk within
 * milliseconds, where the browser's own would take up to a minute and lose the sale in a power cut.
 */
const values = new Map(Object.entries(startRecord.storage))
/** What this page has written whole: from then on the shell needs only what changed behind the common beginning. */
const sharedKeys = new Set<string>()
/** A shorter value is sent faster than it is compared. */
const LONG_VALUE = 4_000

export const storage = {
  getItem(key: string): string | null {
    return values.get(key) ?? null
  },

  setItem(key: string, value: string): void {
    const previous = values.get(key)
    if (previous === value) return
    values.set(key, value)
    const keep = sharedKeys.has(key) && value.length > LONG_VALUE ? countCommonStart(previous ?? '', value) : 0
    sharedKeys.add(key)
    sendToShell('storage_write', keep > 0 ? { key, value: value.slice(keep), keep } : { key, value })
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

/** How many first characters two texts share; in steps, since comparing slices is many times faster than characters. */
function countCommonStart(before: string, after: string): number {
  let [same, different] = [0, Math.min(before.length, after.length) + 1]
  while (different - same > 1) {
    const middle = (same + different) >> 1
    if (before.slice(same, middle) === after.slice(same, middle)) same = middle
    else different = middle
  }
  return same
}
