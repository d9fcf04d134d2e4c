import type { AppThunk } from '@/core'

export function synchronizeCashierControl(_full = false, _done?: () => void): AppThunk<Promise<true | undefined>> {
  throw new Error('synchronizeCashierControl: not built yet')
}
