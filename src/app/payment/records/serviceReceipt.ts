/** The service document that was split off a sale shares that sale's fate. */

import { db } from '@/helper/Database/database'
import { deleteDocumentRows } from '@/helper/Database/deleteDocumentWithLines'
import { type DocumentRecord, SYNCHRONIZATION_WAITING } from '@/type/database'
import { findCompanions } from './documentGroup'

/** The sale is registered: its service document may go to the Portal. Answers its id, if there is one. */
export async function releaseServiceReceipt(sale: DocumentRecord): Promise<string | null> {
  const [receipt] = await findCompanions(sale)
  if (receipt) await db.document.update(receipt.iddocument, { synchronization: SYNCHRONIZATION_WAITING })
  return receipt?.iddocument ?? null
}

/** The sale is given up or written anew. In a transaction over the three document tables it is a part of that. */
export function deleteServiceReceipt(iddocument: string): Promise<void> {
  return db.transaction('rw', db.document, db.documentproduct, db.documentpayment, async () => {
    const sale = await db.document.get(iddocument)
    for (const receipt of sale ? await findCompanions(sale) : []) await deleteDocumentRows(receipt.iddocument)
  })
}
