import type { AppThunk } from '@/core'
import type { FoundDocument, SceneSaleState } from '@/type/SceneSale'

export function loadDocumentForReturn(_document: FoundDocument): AppThunk<Promise<void>> {
  throw new Error('loadDocumentForReturn is not filled in yet')
}

export function confirmProductsForReturn(): AppThunk<Promise<void>> {
  throw new Error('confirmProductsForReturn is not filled in yet')
}

export function isSaleReturnWithNfe(_sale: SceneSaleState): boolean {
  throw new Error('isSaleReturnWithNfe is not filled in yet')
}
