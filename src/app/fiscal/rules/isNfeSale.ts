import type { AppState } from '@/core/store'
import { OPERATION_SALE } from '@/type/sale'
import { getDocumentModel } from './documentModel'

/** The sale on screen, as it stands, will be an NF-e and no coupon. */
export function isNfeSale({
  SceneSale: sale,
  HelperSettings: settings,
}: Pick<AppState, 'SceneSale' | 'HelperSettings'>) {
  if (sale.operation !== OPERATION_SALE || settings.fiscal.active !== true) return false
  // The invoice may be asked for before anybody has said who buys.
  if (!sale.customerCpfCnpj) return sale.saleNoteModel === '55'
  const document = { customer_cpf_cnpj: sale.customerCpfCnpj, total_document: sale.totalFinal }
  return getDocumentModel(document, settings, sale) === '55'
}
