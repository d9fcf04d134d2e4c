import type { StorageChange } from '@shell/channels'

/** A plain browser's own local storage, for a page that nobody stands behind. Unit tests have none. */
const values: Storage | undefined = globalThis.localStorage

export function readBrowserStorage(): Record<string, string> {
  return { ...values }
}

export function writeBrowserStorage({ key, value, keep = 0 }: StorageChange): void {
  if (value === null) values?.removeItem(key)
  else values?.setItem(key, (values.getItem(key) ?? '').slice(0, keep) + value)
}
