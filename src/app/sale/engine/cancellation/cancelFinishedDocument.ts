import { type AppThunk, dialogShow } from '@/core'
import type { DocumentRecord, UserRecord } from '@/type/database'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { updateSaleReducer } from '../state/updateSaleReducer'
import type { CancelReason } from './cancellationRequest'

/** Finished documents are cancelled at the Portal until this terminal can undo all that they set off. */
export function cancelFinishedDocument(
  _document: DocumentRecord,
  _permissionUser: Partial<UserRecord> | null,
  _reason: CancelReason | null = null,
): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    const text = 'Este caixa ainda não cancela documentos finalizados. Cancele o documento pelo Portal.'
    dispatch(dialogShow({ title: 'Cancelamento indisponível', text }))
  }
}
