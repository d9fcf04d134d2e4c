import type { AppThunk } from '@/core'

/** Fetches the terminal's settings as edited in the back office, when they changed. */
export function synchronizeSettings(): AppThunk<Promise<true | undefined>> {
  throw new Error('synchronizeSettings: not built yet')
}
