import { db } from '@/helper/Database/database'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import type { DocumentPaymentRecord, DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'

/** A card charge of the sale that already pays a registered document. */
export interface RegisteredTefPayment {
  payment: SalePayment
  documentPayment: DocumentPaymentRecord
  document: DocumentRecord
}

const WINDOW_MS = 30 * 24 * 60 * 60 * 1000
const AMOUNT_TOLERANCE = 0.005

/** The first card payment of the list that a registered document already holds, or null. */
export async function findRegisteredTefPayment(
  payments: readonly SalePayment[],
  { ignoreDocument = null }: { ignoreDocument?: string | null } = {},
): Promise<RegisteredTefPayment | null> {
  const charges = payments.filter(isCardCharge)
  if (charges.length === 0) return null

  const numbers = new Set(charges.map(charge => asText(charge.card_nsu)))
  const stored = await db.documentpayment
    .where('created')
    .aboveOrEqual(new Date(trustedNow().getTime() - WINDOW_MS))
    .filter(({ card_nsu, iddocument }) => numbers.has(asText(card_nsu)) && iddocument !== ignoreDocument)
    .toArray()

  for (const payment of charges) {
    for (const documentPayment of stored.filter(candidate => isSameCharge(payment, candidate))) {
      const document = await db.document.get(documentPayment.iddocument)
      // After a crash between storing and numbering, the payments of a sale that never was are still there.
      if (isDocumentRegistered(document)) return { payment, documentPayment, document }
    }
  }
  return null
}

const asText = (value: unknown) => String(value ?? '').trim()

function isCardCharge({ tefmodel, card_nsu, type, paymentmethod_type }: SalePayment): boolean {
  return Boolean(tefmodel && asText(card_nsu)) && (type || paymentmethod_type) !== 'pix'
}

function isSameCharge(payment: SalePayment, stored: DocumentPaymentRecord): boolean {
  const isSame = (field: 'card_nsu' | 'card_authorization_code') => asText(payment[field]) === asText(stored[field])
  const mayBeSame = (field: 'tefmodel' | 'card_receipt_date' | 'card_receipt_time') =>
    !asText(payment[field]) || !asText(stored[field]) || asText(payment[field]) === asText(stored[field])

  const transaction = Number(stored.total_transaction) || 0
  // The part of a split payment that does not know the amount of its charge.
  if (stored.split_reference && transaction <= 0) return false
  const amount = transaction > 0 ? transaction : Number(stored.total_payment)
  return (
    isSame('card_nsu') &&
    isSame('card_authorization_code') &&
    mayBeSame('tefmodel') &&
    mayBeSame('card_receipt_date') &&
    mayBeSame('card_receipt_time') &&
    Math.abs(amount - Number(payment.value ?? payment.total_payment)) < AMOUNT_TOLERANCE
  )
}
