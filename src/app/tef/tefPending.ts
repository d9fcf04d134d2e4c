import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import type { PaymentMethodRecord } from '@/type/database'
import type { TefCardResult } from './TefCardResult'

export interface TefPaymentData {
  paymentMethod: PaymentMethodRecord
  paymentValue: number
  paymentInstallments: number
}

/** What tells one charge from another. */
type ChargeNumbers = Pick<TefCardResult, 'card_nsu' | 'card_authorization_code'>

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
  payments: readonly ChargeNumbers[] = [],
): void {
  const before = getTefPending()
  if (before?.result && !payments.some(payment => isSameCharge(payment, before.result))) noteUnregisteredCharge(before)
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
export function clearTefPendingOfSale(payments: readonly (ChargeNumbers & { tefmodel?: string | null })[]): void {
  if (getTefPending()?.status === 'started') clearTefPending()
  for (const payment of payments.filter(({ tefmodel }) => tefmodel)) clearTefPendingOf(payment)
}

const UNREGISTERED_KEY = 'quenvar_tef_unregistered'

/** Charges that stand, or may, and pay no sale. Only the operator can settle them. */
export function getUnregisteredCharges(): TefPendingMarker[] {
  return parseJson<TefPendingMarker[]>(storage.getItem(UNREGISTERED_KEY)) ?? []
}

export function noteUnregisteredCharge(charge: Pick<TefPendingMarker, 'result' | 'paymentData'>): void {
  const others = getUnregisteredCharges().filter(({ result }) => !isSameCharge(result, charge.result))
  storage.setItem(UNREGISTERED_KEY, JSON.stringify([...others, { ...charge, status: 'returned' }]))
}

export function forgetUnregisteredCharge(settled: ChargeNumbers | undefined): void {
  const rest = getUnregisteredCharges().filter(({ result }) => !isSameCharge(result, settled))
  if (rest.length > 0) storage.setItem(UNREGISTERED_KEY, JSON.stringify(rest))
  else storage.removeItem(UNREGISTERED_KEY)
}

/** Whether both mean the same charge. Who undoes one may know its NSU without the authorization code. */
function isSameCharge(one: ChargeNumbers | undefined, other: ChargeNumbers | undefined): boolean {
  const [code, otherCode] = [one?.card_authorization_code, other?.card_authorization_code]
  return (one?.card_nsu || null) === (other?.card_nsu || null) && (!code || !otherCode || code === otherCode)
}

/** Forgets a charge that went back to the customer; the marker of another one stays. A Pix may have no NSU. */
export function clearTefPendingOf({ card_nsu, card_authorization_code }: ChargeNumbers): void {
  const result = getTefPending()?.result
  if (result && (result.card_nsu || null) === (card_nsu || null)) clearTefPending()
  if (card_nsu) forgetUnregisteredCharge({ card_nsu, card_authorization_code })
}
