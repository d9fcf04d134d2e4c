import type { DocumentRecord } from '@/type/database'

/** One try to sell; its document keeps the id. */
export interface SaleAttempt {
  id: string
  /** ISO text. */
  startedAt: string
}

export function setSaleAttempt(_id: string | null, _startedAt: Date | string | null): void {
  throw new Error('setSaleAttempt is not filled in yet')
}

export function getSaleAttempt(): SaleAttempt | null {
  throw new Error('getSaleAttempt is not filled in yet')
}

export function toIsoTime(_value: unknown): string | null {
  throw new Error('toIsoTime is not filled in yet')
}

/** The registered document of an attempt, if there is one. */
export function findRegisteredSaleAttempt(_attempt: {
  saleAttemptId: string | null
  saleStartedAt: Date | string | null
}): Promise<DocumentRecord | undefined> {
  throw new Error('findRegisteredSaleAttempt is not filled in yet')
}
