import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import { type CardCharge, isSameCharge } from '@/type/CardCharge'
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
  paymentData?: Partial<TefPaymentData>
  /** ISO text. */
  startedAt?: string
  result?: TefCardResult
  /** ISO text. */
  returnedAt?: string
}

const PENDING_KEY = 'quenvar_tef_pending'

/**
 * Notes that a charge begins. An earlier one that came back and is not among the sale's payments pays for nothing: it
 * is kept in the list of unregistered charges, since the marker has room for one.
 */
export function markTefPendingStarted(
  tefModel: string,
  paymentData: TefPaymentData,
  payments: readonly CardCharge[] = [],
): void {
  const before = getTefPending()
  const earlier = before?.result
  if (earlier && !payments.some(payment => isSameCharge(payment, earlier)))
    noteUnregisteredCharge({ ...before, result: earlier })
  writeMarker({ status: 'started', tefModel, paymentData, startedAt: new Date().toISOString() })
}

export function markTefPendingReturned(result: TefCardResult): void {
  writeMarker({ ...getTefPending(), status: 'returned', result, returnedAt: new Date().toISOString() })
}

/** Forgets a charge that failed. */
export function discardTefPending(): void {
  storage.removeItem(PENDING_KEY)
}

function writeMarker(marker: TefPendingMarker): void {
  storage.setItem(PENDING_KEY, JSON.stringify(marker))
}

export function getTefPending(): TefPendingMarker | null {
  return parseJson<TefPendingMarker>(storage.getItem(PENDING_KEY))
}

/** Forgets a charge whose sale was stored or discarded. */
export function clearTefPending(): void {
  storage.removeItem(PENDING_KEY)
}

/**
 * Forgets the charges of a sale that was stored with these payments. One that is not among them stays: the sale did not
 * take it.
 */
export function clearTefPendingOfSale(payments: readonly CardCharge[]): void {
  if (getTefPending()?.status === 'started') clearTefPending()
  for (const payment of payments.filter(({ tefmodel }) => tefmodel)) clearTefPendingOf(payment)
}

const UNREGISTERED_KEY = 'quenvar_tef_unregistered'

type UnregisteredCharge = TefPendingMarker & { result: TefCardResult }

/** Charges that stand, or may, and pay no sale. Only the operator can settle them. */
export function getUnregisteredCharges(): UnregisteredCharge[] {
  return parseJson<UnregisteredCharge[]>(storage.getItem(UNREGISTERED_KEY)) ?? []
}

export function noteUnregisteredCharge(charge: Pick<UnregisteredCharge, 'result' | 'paymentData'>): void {
  const others = getUnregisteredCharges().filter(({ result }) => !isSameCharge(result, charge.result))
  storage.setItem(UNREGISTERED_KEY, JSON.stringify([...others, { ...charge, status: 'returned' }]))
}

export function forgetUnregisteredCharge(settled: CardCharge): void {
  const rest = getUnregisteredCharges().filter(({ result }) => !isSameCharge(result, settled))
  if (rest.length > 0) storage.setItem(UNREGISTERED_KEY, JSON.stringify(rest))
  else storage.removeItem(UNREGISTERED_KEY)
}

/** Forgets a charge that went back to the customer; the marker of another one stays. */
export function clearTefPendingOf(charge: CardCharge): void {
  const result = getTefPending()?.result
  if (result && isSameCharge(result, charge)) clearTefPending()
  forgetUnregisteredCharge(charge)
}
