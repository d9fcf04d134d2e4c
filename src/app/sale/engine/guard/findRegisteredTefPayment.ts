import { db } from '@/helper/Database/database'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { isSameCharge } from '@/type/CardCharge'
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

  const since = trustedNow().getTime() - WINDOW_MS
  const withNumber = (await Promise.all(charges.map(({ card_nsu }) => readPaymentsOfNsu(asText(card_nsu))))).flat()
  const stored = withNumber.filter(
    ({ created, iddocument }) => new Date(created).getTime() >= since && iddocument !== ignoreDocument,
  )

  for (const payment of charges) {
    for (const documentPayment of stored.filter(candidate => isPaidBy(payment, candidate))) {
      const document = await db.document.get(documentPayment.iddocument)
      // After a crash between storing and numbering, the payments of a sale that never was are still there.
      if (isDocumentRegistered(document)) return { payment, documentPayment, document }
    }
  }
  return null
}

/** By the index alone. A stored NSU may be a number, or have blanks around it. */
function readPaymentsOfNsu(nsu: string): Promise<DocumentPaymentRecord[]> {
  const asNumber = Number(nsu) || 0
  return db.documentpayment
    .where('card_nsu')
    .between(nsu, `${nsu}!`)
    .or('card_nsu')
    .equals(asNumber)
    .or('card_nsu')
    .startsWith(' ')
    .toArray()
}

const asText = (value: unknown) => String(value ?? '').trim()

function isCardCharge({ tefmodel, card_nsu, type, paymentmethod_type }: SalePayment): boolean {
  return Boolean(tefmodel && asText(card_nsu)) && (type || paymentmethod_type) !== 'pix'
}

function isPaidBy(payment: SalePayment, stored: DocumentPaymentRecord): boolean {
  // One charge may have paid two comandas, each with a sale of its own.
  const [part, storedPart] = [asText(payment.split_reference), asText(stored.split_reference)]
  if (part && storedPart && part !== storedPart) return false

  const transaction = Number(stored.total_transaction) || 0
  // The part of a split payment that does not know the amount of its charge.
  if (stored.split_reference && transaction <= 0) return false
  const amount = transaction > 0 ? transaction : Number(stored.total_payment)
  return (
    isSameCharge(payment, stored) &&
    Math.abs(amount - Number(payment.value ?? payment.total_payment)) < AMOUNT_TOLERANCE
  )
}
