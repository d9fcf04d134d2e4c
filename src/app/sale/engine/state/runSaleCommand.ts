import type { AppThunk } from '@/core'

export interface SaleCommandOptions {
  /** A call while a command of this name waits or runs gets that one's result. */
  joinAs?: string
}

/**
 * Runs one act on the sale at a time, in the order of the calls. Entries, scans, touches, price rewrites and the way to
 * payment go through here; what a command dispatches runs as part of it.
 */
export function runSaleCommand<Result>(
  _command: AppThunk<Promise<Result>>,
  _options: SaleCommandOptions = {},
): AppThunk<Promise<Result>> {
  throw new Error('runSaleCommand is not filled in yet')
}
