import type { AppThunk } from '@/core'

export function setCustomerEmail(_text: string): AppThunk<Promise<false | undefined>> {
  throw new Error('setCustomerEmail is not filled in yet')
}
