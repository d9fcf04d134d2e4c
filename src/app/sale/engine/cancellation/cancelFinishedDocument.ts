import type { AppThunk } from '@/core'
import type { DocumentRecord, UserRecord } from '@/type/database'
import type { CancelReason } from './cancellationRequest'

export function cancelFinishedDocument(
  _document: DocumentRecord,
  _permissionUser: Partial<UserRecord> | null,
  _reason: CancelReason | null = null,
): AppThunk<Promise<void>> {
  throw new Error('cancelFinishedDocument is not filled in yet')
}
