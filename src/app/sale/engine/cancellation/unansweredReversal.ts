/**
 * The charge whose reversal was asked for last. A reversal leaves its mark in the sale; a refusal takes the note away, and
 * so does the end of the sale.
 */

import { flushStorage } from '@/core/flushStorage'
import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import { type CardCharge, copyCharge, isSameCharge } from '@/type/CardCharge'
import type { SalePayment } from '@/type/SalePayment'

const KEY = 'tefReversalAsked'

/** Ends when the note is on the disk: after a power cut nothing else tells that the money may have gone back. */
export function noteReversalAsked(payment: SalePayment): Promise<void> {
  storage.setItem(KEY, JSON.stringify(copyCharge(payment)))
  return flushStorage()
}

export const forgetReversalAsked = () => storage.removeItem(KEY)

export function findUnansweredReversal(payments: readonly SalePayment[]): SalePayment | undefined {
  const asked = parseJson<CardCharge>(storage.getItem(KEY))
  return asked ? payments.find(payment => !payment.tef_reversal && isSameCharge(payment, asked)) : undefined
}
