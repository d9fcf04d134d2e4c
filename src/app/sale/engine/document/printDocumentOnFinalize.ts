import type { AppThunk } from '@/core'

export function printDocumentOnFinalize(
  _iddocument: string,
  _options: { printPaymentReceipts?: boolean } = {},
): AppThunk<Promise<void>> {
  throw new Error('printDocumentOnFinalize is not filled in yet')
}
