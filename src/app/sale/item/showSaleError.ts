import type { AppThunk } from '@/core'

export function showSaleError(_text: string): AppThunk<void> {
  throw new Error('showSaleError is not filled in yet')
}
