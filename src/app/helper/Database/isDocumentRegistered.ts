import type { DocumentRecord } from '@/type/database'

/** The document was numbered or has its access key: it is a sale, not the rest of an interrupted one. */
export function isDocumentRegistered(
  document: Pick<DocumentRecord, 'document_number' | 'sale_key'> | null | undefined,
): document is NonNullable<typeof document> {
  return Boolean(document?.document_number || document?.sale_key)
}
