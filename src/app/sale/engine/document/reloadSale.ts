import type { AppThunk } from '@/core'
import type { DocumentRecord } from '@/type/database'

export function recoverCancelledSale(): AppThunk<Promise<void>> {
  throw new Error('recoverCancelledSale is not filled in yet')
}

export function viewDocumentForReload(_document: DocumentRecord): AppThunk<Promise<void>> {
  throw new Error('viewDocumentForReload is not filled in yet')
}

export function leaveReloadView(): AppThunk<Promise<void>> {
  throw new Error('leaveReloadView is not filled in yet')
}

export function reloadItemsIntoSale(): AppThunk<Promise<void>> {
  throw new Error('reloadItemsIntoSale is not filled in yet')
}
