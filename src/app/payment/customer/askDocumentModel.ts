/*
 * Decides whether a sale stops at a dialog that lets the customer pick between an NFC-e and an
 * NF-e, or goes straight on. The answer is written to the sale before the continuation runs, so
 * `goOn` already sees the chosen model. The returned promise settles once the dialog is queued,
 * not once it is answered; whatever must follow the answer belongs in `goOn`.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { getOnDemandDocumentModel, isCnpjNfeAsked, isCpfNfeAsked } from '@/fiscal/rules/documentModel'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { DocumentModel } from '@/type/SceneSale'

/** Asks the sale's customer whether he wants a coupon or an NF-e, where the store has it asked; then `goOn`. */
export function askDocumentModel(goOn: AppThunk<Promise<void>> = async () => {}): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const document = { customer_cpf_cnpj: sale.customerCpfCnpj, total_document: sale.totalFinal }
    const isPerson = isCpfNfeAsked(document, settings)
    const isAsked = isPerson || isCnpjNfeAsked(document, settings)
    if (!isAsked || getOnDemandDocumentModel(document, settings, sale.saleNoteModel)) return dispatch(goOn)

    const choose = (model: DocumentModel) => () => {
      // Each answer sets both fields, so nothing of an earlier customer stays: a CPF with '55'
      // stores true and null, a CNPJ with '65' stores false and '65'.
      const customerNfeRequested = isPerson && model === '55'
      const customerCnpjModel = isPerson ? null : model
      dispatch(updateSaleReducer({ customerNfeRequested, customerCnpjModel }))
      return dispatch(goOn)
    }
    dispatch(
      dialogShow({
        title: 'Como emitir a nota desta venda?',
        text: `Cliente com ${isPerson ? 'CPF' : 'CNPJ'} informado. Escolha o tipo de nota fiscal.`,
        buttons: [
          { text: 'NFC-e (cupom)', color: 'success', icon: 'receipt', hotkey: 'enter', onClick: choose('65') },
          { text: 'NF-e (A4)', color: 'primary', icon: 'file-invoice', onClick: choose('55') },
        ],
      }),
    )
  }
}
