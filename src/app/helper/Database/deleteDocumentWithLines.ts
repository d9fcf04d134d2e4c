import { runCriticalWrite } from './criticalWrite'
import { db } from './database'

/** Deletes a stored document with its payments and lines, all or nothing. */
export async function deleteDocumentWithLines(iddocument: string): Promise<void> {
  await runCriticalWrite(() =>
    db.transaction('rw', db.document, db.documentproduct, db.documentpayment, db.verantistransaction, async () => {
      await deleteDocumentRows(iddocument)
      // Nobody got the club's benefit: the end of the sale gives it back.
      await db.verantistransaction.where({ iddocument }).modify({ iddocument: null, state: 'validated' })
    }),
  )
}

/** Deletes the rows of a document inside a transaction that is already open. */
export async function deleteDocumentRows(iddocument: string): Promise<void> {
  await db.documentpayment.where('iddocument').equals(iddocument).delete()
  await db.documentproduct.where('iddocument').equals(iddocument).delete()
  await db.document.delete(iddocument)
}
