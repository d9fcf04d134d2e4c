import { db } from '@/helper/Database/database'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { isActive } from '@/payment/records/documentKinds'
import type { DocumentRecord } from '@/type/database'

/** What earlier returns on this terminal took back of a sale, by the `sequential` of its lines. */
export async function readReturnedQuantities({ sale_key }: Pick<DocumentRecord, 'sale_key'>) {
  const quantities = new Map<number, number>()
  const key = sale_key?.trim()
  if (!key) return quantities
  const returns = await db.document
    .where('operation')
    .equals('sale-return')
    .filter(row => row.fiscal_key_reference?.trim() === key && isActive(row) && isDocumentRegistered(row))
    .primaryKeys()
  const lines = await db.documentproduct.where('iddocument').anyOf(returns).toArray()
  for (const { sequential_origin, quantity } of lines) {
    if (sequential_origin)
      quantities.set(sequential_origin, (quantities.get(sequential_origin) ?? 0) + Number(quantity))
  }
  return quantities
}
