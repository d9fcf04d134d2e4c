import { db } from '@/helper/Database/database'
import { findReturns } from '@/payment/records/findReturns'
import type { DocumentRecord } from '@/type/database'

/** What earlier returns on this terminal took back of a sale, by the `sequential` of its lines. */
export async function readReturnedQuantities(sale: Pick<DocumentRecord, 'iddocument' | 'sale_key'>) {
  const quantities = new Map<number, number>()
  const returns = (await findReturns(sale)).map(({ iddocument }) => iddocument)
  const lines = await db.documentproduct.where('iddocument').anyOf(returns).toArray()
  for (const { sequential_origin, quantity } of lines) {
    if (sequential_origin)
      quantities.set(sequential_origin, (quantities.get(sequential_origin) ?? 0) + Number(quantity))
  }
  return quantities
}
