import { storage } from '@/core'
import { parseJson } from '@/helper/Function'
import type { PaymentMethodRecord } from '@/type/database'

/** A card charge that started, or that came back while its sale is not stored yet. */
export interface TefPendingMarker {
  status: 'started' | 'returned'
  tefModel?: string
  paymentData?: { paymentMethod: PaymentMethodRecord; paymentValue: number; paymentInstallments: number }
  /** ISO text. */
  startedAt?: string
  result?: Record<string, unknown>
  /** ISO text. */
  returnedAt?: string
}

const PENDING_KEY = 'quenvar_tef_pending'

export function getTefPending(): TefPendingMarker | null {
  return parseJson<TefPendingMarker>(storage.getItem(PENDING_KEY))
}

/** The sale that holds the charge was stored or discarded. */
export function clearTefPending(): void {
  storage.removeItem(PENDING_KEY)
}
