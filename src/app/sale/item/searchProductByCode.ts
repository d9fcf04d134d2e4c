import type { AppThunk } from '@/core'
import type { EntryMethod } from '@/type/SaleProduct'

export interface CodeSearchOptions {
  /** The operator chose to enter a scale label that is already in the sale. */
  allowDuplicateLabel?: boolean
  looksLikeTruncatedScan?: boolean
  entrySource?: EntryMethod
}

/** Enters the product of a scanned or typed code: finds it, reads the quantity the code carries, hands it to `selectProduct`. */
export function searchProductByCode(_code: string, _options: CodeSearchOptions = {}): AppThunk<Promise<void>> {
  throw new Error('searchProductByCode is not filled in yet')
}
