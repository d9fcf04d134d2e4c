import { db } from '@/helper/Database/database'
import { findUnsentServiceOrderDocument } from '@/order/rules/findUnsentServiceOrderDocument'
import { serviceOrderAllowedInOperation } from '@/order/rules/orderSettings'
import type { DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SaleToStore } from './saveSaleDocument'

/** Throws in words when the sale may not bill the service order that it holds. */
export async function checkServiceOrder({ sale, operation, iddocument }: SaleToStore, settings: HelperSettings) {
  if (!sale.serviceOrder) return
  const { idserviceorder, code } = sale.serviceOrder
  if (!serviceOrderAllowedInOperation(settings, operation)) {
    throw new Error('A OS só pode ser cobrada em uma venda normal ou em um orçamento com pagamento.')
  }
  // What a first try of this very sale left behind is about to be replaced.
  const firstTryGroup = (await db.document.get(iddocument))?.document_group
  const isFirstTry = (document: DocumentRecord) =>
    document.iddocument === iddocument || Boolean(firstTryGroup && document.document_group === firstTryGroup)
  if (await findUnsentServiceOrderDocument({ idserviceorder }, isFirstTry)) {
    throw new Error(`A OS nº ${code} já foi cobrada neste caixa. Cancele esta venda.`)
  }
}
