import type { AppThunk } from '@/core'

export function sendReceiptByEmail(): AppThunk<Promise<void>> {
  throw new Error('sendReceiptByEmail is not filled in yet')
}
