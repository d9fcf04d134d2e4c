/**
 * The charge whose reversal was asked for last. A reversal leaves its mark in the sale; a refusal takes the note away, and
 * so does the end of the sale.
 */

import { flushStorage } from '@/core/flushStorage'
import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import type { SalePayment } from '@/type/SalePayment'

type ReversedCharge = Pick<SalePayment, 'card_nsu' | 'card_authorization_code'>

const KEY = 'tefReversalAsked'

/** Ends when the note is on the disk: after a power cut nothing else tells that the money may have gone back. */
export function noteReversalAsked({ card_nsu, card_authorization_code }: ReversedCharge): Promise<void> {
  storage.setItem(KEY, JSON.stringify({ card_nsu, card_authorization_code }))
  return flushStorage()
}

export const forgetReversalAsked = () => storage.removeItem(KEY)

export function findUnansweredReversal(payments: readonly SalePayment[]): SalePayment | undefined {
  const asked = parseJson<ReversedCharge>(storage.getItem(KEY))
  if (!asked?.card_nsu) return undefined
  return payments.find(
    ({ card_nsu, card_authorization_code, tef_reversal }) =>
      !tef_reversal && card_nsu === asked.card_nsu && card_authorization_code === asked.card_authorization_code,
  )
}
