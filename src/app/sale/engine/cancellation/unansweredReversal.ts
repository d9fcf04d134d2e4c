/** The charge whose reversal was asked for last. A refusal takes the note away; a reversal leaves its mark in the sale. */

import { flushStorage } from '@/core/flushStorage'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { parseJson } from '@/helper/Function/json'
import type { DocumentPaymentRecord, DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'

type ReversedCharge = Pick<SalePayment, 'card_nsu' | 'card_authorization_code'>

const KEY = 'tefReversalAsked'

/** Ends when the note is on the disk: after a power cut nothing else tells that the money may have gone back. */
export function noteReversalAsked({ card_nsu, card_authorization_code }: ReversedCharge): Promise<void> {
  storage.setItem(KEY, JSON.stringify({ card_nsu, card_authorization_code }))
  return flushStorage()
}

export const forgetReversalAsked = () => storage.removeItem(KEY)

/** The payment of a finished sale whose cancellation stopped there: the sale is still active. */
export async function findInterruptedCancellation(): Promise<{
  payment: DocumentPaymentRecord
  document: DocumentRecord
} | null> {
  const card_nsu = parseJson<ReversedCharge>(storage.getItem(KEY))?.card_nsu
  if (!card_nsu) return null
  const stored = db.documentpayment.where({ card_nsu })
  const payment = await stored.filter(row => Boolean(row.tef_reversal_asked) && row.tef_reversal !== 'done').last()
  if (!payment) return null
  const document = await db.document.get(payment.iddocument)
  return document?.status === 'active' ? { payment, document } : null
}

export function findUnansweredReversal(payments: readonly SalePayment[]): SalePayment | undefined {
  const asked = parseJson<ReversedCharge>(storage.getItem(KEY))
  if (!asked?.card_nsu) return undefined
  return payments.find(
    ({ card_nsu, card_authorization_code, tef_reversal }) =>
      !tef_reversal && card_nsu === asked.card_nsu && card_authorization_code === asked.card_authorization_code,
  )
}
