import type { AppThunk } from '@/core'
import type { DocumentRecord } from '@/type/database'

export function billBudget(_document: DocumentRecord): AppThunk<Promise<void>> {
  throw new Error('billBudget is not filled in yet')
}
