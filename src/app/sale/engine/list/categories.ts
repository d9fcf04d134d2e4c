import type { AppThunk } from '@/core'
import type { CategoryRecord } from '@/type/database'

export function loadCategoryList(): AppThunk<Promise<void>> {
  throw new Error('loadCategoryList is not filled in yet')
}

export function selectCategory(_category: CategoryRecord): AppThunk<Promise<void>> {
  throw new Error('selectCategory is not filled in yet')
}

export function closeCategory(): AppThunk<void> {
  throw new Error('closeCategory is not filled in yet')
}
