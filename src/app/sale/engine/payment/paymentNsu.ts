/*
 * Both functions throw as soon as they are called, before there is a thunk to dispatch.
 */
import type { AppThunk } from '@/core'

export function confirmPaymentNsu(_text: string, _done?: () => void): AppThunk<Promise<void>> {
  throw new Error('confirmPaymentNsu is not filled in yet')
}

export function continuePaymentAfterNsu(): AppThunk<Promise<void>> {
  throw new Error('continuePaymentAfterNsu is not filled in yet')
}
