import { db } from './database'
import { deleteDocumentWithLines } from './deleteDocumentWithLines'

/** Deletes what an interrupted finalization left behind: a document without number and key is no sale. */
export async function deleteUnnumberedDocuments(...states: number[]): Promise<void> {
  const unnumbered = await db.document
    .where('synchronization')
    .anyOf(states)
    .filter(document => !document.document_number && !document.sale_key)
    .primaryKeys()
  for (const iddocument of unnumbered) await deleteDocumentWithLines(iddocument)
}
