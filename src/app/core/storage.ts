import { getPageHost } from './pageHost'
import { startRecord } from './shell'

/** Each value in the pieces it was written in. */
const values = new Map<string, readonly string[]>(
  Object.entries(startRecord.storage).map(([key, text]) => [key, [text]]),
)

/**
 * The application's local storage. It answers at once from memory; the shell puts each change on the disk within
 * milliseconds, where the browser's own would take up to a minute and lose the sale in a power cut.
 */
export const storage = {
  getItem(key: string): string | null {
    return values.get(key)?.join('') ?? null
  },

  /** A long value may come in pieces: only those from the first changed one on travel to the disk. */
  setItem(key: string, value: string | readonly string[]): void {
    const pieces = typeof value === 'string' ? [value] : value
    const old = values.get(key) ?? []
    let same = 0
    while (same < old.length && old[same] === pieces[same]) same += 1
    if (same > 0 && same === old.length && same === pieces.length) return
    values.set(key, pieces)
    const keep = pieces.slice(0, same).reduce((length, piece) => length + piece.length, 0)
    getPageHost().writeStorage({ key, value: pieces.slice(same).join(''), keep })
  },

  removeItem(key: string): void {
    if (!values.delete(key)) return
    getPageHost().writeStorage({ key, value: null })
  },

  keys(): string[] {
    return [...values.keys()]
  },

  clear(): void {
    for (const key of storage.keys()) storage.removeItem(key)
  },
}
