/*
 * Sends a finished sale to the kitchen a second time at the operator's request. One entry point
 * first resets the sale scene and then resends while the Portal is awaited; the other does the
 * resend itself and can be called alone. The resend goes by the stored record, writes an audit
 * entry, and then hands over to the common sending code.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { awaitPortal } from '@/order/portal/awaitPortal'
import { lineFields } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { DocumentRecord, UserRecord } from '@/type/database'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { sendDocumentToProduction } from './sendDocumentToProduction'

/** Leaves the search for a sale, and sends the one that was chosen to the kitchen again. */
export function sendSelectedDocumentToProduction(document: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Both values are read before the reducer below clears the permission user; read afterwards,
    // the audit entry would lose who allowed the resend.
    const { initialSaleStatus, documentReprintPermissionUser } = getState().SceneSale
    const saleStatus = initialSaleStatus ?? STATUS_WAITING_PRODUCT
    dispatch(updateSaleReducer({ saleStatus, documentReprintPermissionUser: null, ...lineFields('') }))
    await dispatch(awaitPortal(() => dispatch(resendDocumentToProduction(document, documentReprintPermissionUser))))
  }
}

export function resendDocumentToProduction(
  { iddocument }: Pick<DocumentRecord, 'iddocument'>,
  permissionUser: UserRecord | null = null,
): AppThunk<Promise<{ sent: boolean }>> {
  return async dispatch => {
    // The record is read again by its id, so a sale cancelled since the caller loaded it is still
    // refused, as is an id that is not found.
    const stored = await db.document.get(iddocument)
    if (stored?.operation !== 'sale' || stored.status !== 'active') {
      const text = 'Só uma venda concluída e não cancelada pode ser enviada ao preparo.'
      dispatch(dialogShow({ title: 'Não é possível enviar ao preparo.', text }))
      return { sent: false }
    }
    // Awaited before the sending, so when the entry cannot be written and this rejects, nothing is
    // sent.
    await registerSuspiciousAction('reprint-production', {
      iddocument,
      iduserpermission: permissionUser?.iduser ?? null,
    })
    return dispatch(sendDocumentToProduction(stored, { manual: true }))
  }
}
