/*
 * Checks the customer's e-mail address, keeps it in the sale and sends the receipt to it.
 */
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { validateEmail } from '@/helper/Function/identifiers'
import { sendReceiptByEmail } from '@/sale/engine/document/sendReceiptByEmail'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'

/** Takes the address for the receipt and sends it there; false when the address can't be right. */
export function setCustomerEmail(text: string): AppThunk<Promise<false | undefined>> {
  return async (dispatch, getState) => {
    if (!validateEmail(text)) {
      // An empty text gets a request for the address rather than a complaint about it.
      const interactiveError = text ? 'O e-mail informado é inválido' : 'Informe o e-mail do cliente'
      dispatch(updateSaleReducer({ interactiveError }))
      return false
    }
    dispatch(updateSaleReducer({ customerEmail: text }))
    const iddocument = getState().SceneSale.printerScreenDocument?.iddocument
    // The stored document gets the address before the sending starts; without a document on the
    // printer screen, only the sale holds it.
    if (iddocument) await db.document.update(iddocument, { customer_email: text })
    await dispatch(sendReceiptByEmail())
    return undefined
  }
}
