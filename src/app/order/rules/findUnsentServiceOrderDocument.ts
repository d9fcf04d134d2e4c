import { db } from '@/helper/Database/database'
import { type DocumentRecord, SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING } from '@/type/database'
import type { ServiceOrder } from '@/type/orders'

/** A document that bills this order and that the Portal has not received, so that it would hand the order out again. */
export function findUnsentServiceOrderDocument(
  { idserviceorder, code }: Partial<ServiceOrder>,
  isExcepted: (document: DocumentRecord) => boolean = () => false,
): Promise<DocumentRecord | undefined> {
  const billsOrder = ({ id_service_order, service_order_code }: DocumentRecord) =>
    Boolean(idserviceorder && id_service_order === idserviceorder) ||
    Boolean(code && Number(service_order_code) === Number(code))
  return db.document
    .where('synchronization')
    .anyOf(SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING)
    .filter(document => document.status !== 'cancelled' && billsOrder(document) && !isExcepted(document))
    .first()
}
