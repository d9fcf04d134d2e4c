import type { AppThunk } from '@/core'

export function startDocumentCancellation(): AppThunk<Promise<void>> {
  throw new Error('startDocumentCancellation is not filled in yet')
}
