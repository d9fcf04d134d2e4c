import type { AppThunk } from '@/core'

/** Adds the sale up afresh; runs after every change of its lines or payments. */
export function calculateSaleTotals(_done?: () => void): AppThunk<Promise<void>> {
  throw new Error('calculateSaleTotals is not filled in yet')
}
