import type { AppThunk } from '@/core'

/** Takes the credit of a returnable-packaging voucher off the sale. */
export function applyReturnableVoucher(_sequential: string): AppThunk<Promise<void>> {
  throw new Error('applyReturnableVoucher is not filled in yet')
}
