import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'
import { parseJson } from '@/helper/Function/json'
import { type DocumentRecord, SYNCHRONIZATION_HELD } from '@/type/database'

/** One try to sell. Its document keeps the id, so that no crash and no second press registers it twice. */
export interface SaleAttempt {
  id: string
  /** ISO text. */
  startedAt: string
}

const ATTEMPT_KEY = 'saleAttempt'

/** Keeps the attempt for the audit records and for a restart; without both values there is none. */
export function setSaleAttempt(id: string | null, startedAt: Date | string | null): void {
  const time = toIsoTime(startedAt)
  try {
    if (id && time) storage.setItem(ATTEMPT_KEY, JSON.stringify({ id, startedAt: time } satisfies SaleAttempt))
    else storage.removeItem(ATTEMPT_KEY)
  } catch (error) {
    console.error('Falha ao guardar a tentativa de venda:', error)
  }
}

export function getSaleAttempt(): SaleAttempt | null {
  const attempt = parseJson<Partial<SaleAttempt>>(storage.getItem(ATTEMPT_KEY))
  return attempt?.id && attempt.startedAt ? { id: attempt.id, startedAt: attempt.startedAt } : null
}

/** A time as ISO text; null for whatever is none. */
export function toIsoTime(value: unknown): string | null {
  if (!(value instanceof Date || typeof value === 'string' || typeof value === 'number') || value === '') return null
  const time = new Date(value)
  return Number.isNaN(time.getTime()) ? null : time.toISOString()
}

type Attempt = { saleAttemptId: string | null }

/** What this attempt has stored: at a press before this one, or before the power went. Oldest first. */
export async function findDocumentsOfAttempt({ saleAttemptId }: Attempt): Promise<DocumentRecord[]> {
  if (!saleAttemptId) return []
  const read = () => db.document.where('sale_attempt_id').equals(saleAttemptId).sortBy('created')
  return readUntilChanged('documentsOfAttempt', ['document'], read, saleAttemptId)
}

/** The registered document that this attempt already became. */
export async function findRegisteredSaleAttempt(attempt: Attempt): Promise<DocumentRecord | undefined> {
  return (await findDocumentsOfAttempt(attempt)).findLast(isDocumentRegistered)
}

/** The document that still waits for its number: its sale is being finished, or was when the power went. */
export async function findUnnumberedDocument(attempt: Attempt): Promise<DocumentRecord | undefined> {
  const documents = await findDocumentsOfAttempt(attempt)
  return documents.find(
    (document): boolean => document.synchronization === SYNCHRONIZATION_HELD && !isDocumentRegistered(document),
  )
}
