import type { DocumentPaymentRecord, DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'

/** A card charge of the sale that already pays a registered document. */
export interface RegisteredTefPayment {
  payment: SalePayment
  documentPayment: DocumentPaymentRecord
  document: DocumentRecord
}

export function findRegisteredTefPayment(
  _payments: readonly SalePayment[],
  _options: { ignoreDocument?: string | null } = {},
): Promise<RegisteredTefPayment | null> {
  throw new Error('findRegisteredTefPayment is not filled in yet')
}
