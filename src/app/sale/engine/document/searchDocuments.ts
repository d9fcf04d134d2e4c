import type { AppThunk } from '@/core'

/** Lists the stored documents that the present search status admits. */
export function searchDocuments(_query: string | null = null): AppThunk<Promise<void>> {
  throw new Error('searchDocuments is not filled in yet')
}
