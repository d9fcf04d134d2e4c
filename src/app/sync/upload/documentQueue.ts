import Dexie from 'dexie'
import { isSaleKeyConsistent } from '@/fiscal/rules/saleKey'
import { db } from '@/helper/Database/database'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { type DocumentRecord, SYNCHRONIZATION_WAITING } from '@/type/database'

/**
 * The first documents in line for the Portal that are wanted, oldest first. The rest is not read: after weeks without
 * network there are thousands, and every sale looks into the queue.
 */
export function readDocumentQueue(
  limit: number,
  isWanted: (document: DocumentRecord) => boolean,
): Promise<DocumentRecord[]> {
  return db.document
    .where('[synchronization+created]')
    .between([SYNCHRONIZATION_WAITING, Dexie.minKey], [SYNCHRONIZATION_WAITING, Dexie.maxKey])
    .filter(isWanted)
    .limit(limit)
    .toArray()
}

/** A contingency document that the Portal has transmitted goes again only to tell that it was cancelled. */
export function isReadyToSend(document: DocumentRecord): boolean {
  if (!isDocumentRegistered(document)) return false
  if (document.contingency !== 1) return true
  return isSaleKeyConsistent(document) && !(document.status === 'active' && document.sale_protocol)
}
