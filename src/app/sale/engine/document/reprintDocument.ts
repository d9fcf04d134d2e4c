import type { AppThunk } from '@/core'
import type { DocumentRecord } from '@/type/database'

export function reprintDocument(_document: DocumentRecord): AppThunk<Promise<void>> {
  throw new Error('reprintDocument is not filled in yet')
}
