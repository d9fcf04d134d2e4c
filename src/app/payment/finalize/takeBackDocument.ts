import { db } from '@/helper/Database/database'
import { deleteDocumentWithLines } from '@/helper/Database/deleteDocumentWithLines'
import { deleteServiceReceipt } from '@/payment/records/serviceReceipt'
import { findUnnumberedDocument } from '@/sale/state/saleAttempt'
import { SYNCHRONIZATION_WAITING } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'

/**
 * Deletes what a sale has stored that won't be finished, and opens the budget again that it had billed. A document waits
 * for its number only while its sale is being finished, so that nobody can change one without the other.
 */
export async function takeBackDocument(sale: SceneSaleState): Promise<void> {
  const document = await findUnnumberedDocument(sale)
  if (!document) return
  const open = { status: 'active', cancelled: undefined, synchronization: SYNCHRONIZATION_WAITING } as const
  if (sale.budgetOringinId) await db.document.update(sale.budgetOringinId, open)
  await deleteServiceReceipt(document.iddocument)
  await deleteDocumentWithLines(document.iddocument)
}
