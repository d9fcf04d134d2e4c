import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import type { PaymentMethodRecord } from '@/type/database'
import type { TefCardResult } from './TefCardResult'

export interface TefPaymentData {
  paymentMethod: PaymentMethodRecord
  paymentValue: number
  paymentInstallments: number
}

/** A card charge that started, or that came back while its sale is not stored yet. */
export interface TefPendingMarker {
  status: 'started' | 'returned'
  tefModel?: string
  paymentData?: TefPaymentData
  /** ISO text. */
  startedAt?: string
  result?: TefCardResult
  /** ISO text. */
  returnedAt?: string
}

const PENDING_KEY = 'quenvar_tef_pending'

export function markTefPendingStarted(tefModel: string, paymentData: TefPaymentData): void {
  writeMarker({ status: 'started', tefModel, paymentData, startedAt: new Date().toISOString() })
}

export function markTefPendingReturned(result: TefCardResult): void {
  writeMarker({ ...getTefPending(), status: 'returned', result, returnedAt: new Date().toISOString() })
}

/** The charge failed: there is nothing to remember. */
export function discardTefPending(): void {
  storage.removeItem(PENDING_KEY)
}

function writeMarker(marker: TefPendingMarker): void {
  storage.setItem(PENDING_KEY, JSON.stringify(marker))
}

export function getTefPending(): TefPendingMarker | null {
  return parseJson<TefPendingMarker>(storage.getItem(PENDING_KEY))
}

/** The sale that holds the charge was stored or discarded. */
export function clearTefPending(): void {
  storage.removeItem(PENDING_KEY)
}

/** This charge went back to the customer; the marker of another one stays. A Pix may have no NSU. */
export function clearTefPendingOf({ card_nsu }: { card_nsu?: string | null }): void {
  const result = getTefPending()?.result
  if (result && (result.card_nsu || null) === (card_nsu || null)) clearTefPending()
}
