import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { parseJson } from '@/helper/Function/json'
import { logFailure } from '@/helper/Function/report/logFailure'
import type { DocumentRecord } from '@/type/database'

/** One try to sell. Its document keeps the id, so that no crash and no second press registers it twice. */
export interface SaleAttempt {
  id: string
  /** ISO text. */
  startedAt: string
}

const ATTEMPT_KEY = 'saleAttempt'

/** A document may be dated before its sale when the clock was corrected in between. */
const CLOCK_TOLERANCE_MS = 60 * 60 * 1000

/** Keeps the attempt for the audit records and for a restart; without both values there is none. */
export function setSaleAttempt(id: string | null, startedAt: Date | string | null): void {
  const time = toIsoTime(startedAt)
  try {
    if (id && time) storage.setItem(ATTEMPT_KEY, JSON.stringify({ id, startedAt: time } satisfies SaleAttempt))
    else storage.removeItem(ATTEMPT_KEY)
  } catch (error) {
    logFailure('Falha ao guardar a tentativa de venda:', error)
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

/** The registered document that this attempt already became. */
export async function findRegisteredSaleAttempt({
  saleAttemptId,
  saleStartedAt,
}: {
  saleAttemptId: string | null
  saleStartedAt: Date | string | null
}): Promise<DocumentRecord | undefined> {
  const startedAt = toIsoTime(saleStartedAt)
  if (!saleAttemptId || !startedAt) return undefined
  // All at once: a cursor over the documents of a busy hour would keep the customer waiting.
  const documents = await db.document
    .where('created')
    .aboveOrEqual(new Date(Date.parse(startedAt) - CLOCK_TOLERANCE_MS))
    .toArray()
  return documents.findLast(
    document =>
      ['sale', 'sale-return'].includes(document.operation) &&
      document.sale_attempt_id === saleAttemptId &&
      isDocumentRegistered(document),
  )
}
