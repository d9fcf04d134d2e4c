/*
 * Reports a stored sale to the club, or takes it back, working from the local database and not
 * from the sale on screen. The document, its lines and its payments are read, turned into the
 * club's format and sent in one request. Both messages name the sale by its document id as the
 * coupon, which is what links a cancellation to the sale sent before. Failures are thrown to the
 * caller.
 */
import { db } from '@/helper/Database/database'
import { onlyNumbers } from '@/helper/Function/identifiers'
import { parseJson } from '@/helper/Function/json'
import { roundDecimals } from '@/helper/Function/numbers'
import type { CresceVendasDiscounts } from '@/type/clubs'
import type { DocumentPaymentRecord } from '@/type/database'
import { isCresceVendasCashback } from './cresceVendasCashback'
import { cresceVendasService, type SettingsState } from './cresceVendasService'
import { describeClubItem } from './describeClubItem'

/** What CresceVendas hears of stored sales. Neither message is repeated after a failure. */

const PAYMENT_CODES: Record<string, { paymethod: number; hasSplits?: boolean; isCard?: boolean } | undefined> = {
  cash: { paymethod: 1 },
  'debit-card': { paymethod: 2, hasSplits: true, isCard: true },
  'credit-card': { paymethod: 3, hasSplits: true, isCard: true },
  check: { paymethod: 4 },
  voucher: { paymethod: 5, hasSplits: true },
  pix: { paymethod: 6 },
}
const OTHER_PAYMENT = 8
/** The codes of a discount on the whole sale and of spent cashback. */
const SUBTOTAL_CODE = '0'
const CASHBACK_CODE = 'P'

export async function sendCresceVendasFinalDocument(state: SettingsState, iddocument: string): Promise<void> {
  const document = await db.document.get(iddocument)
  if (!document) throw new Error('Documento não encontrado para ser enviado para o CresceVendas.')
  const lines = await db.documentproduct.where({ iddocument }).sortBy('sequential')
  const payments = await db.documentpayment.where({ iddocument }).sortBy('created')
  const { products = [], subtotal } = parseJson<Partial<CresceVendasDiscounts>>(document.crescevendas_promotions, {})
  const cashback = payments.filter(payment => isCresceVendasCashback(state, payment.idpaymentmethod))
  // Spent cashback appears twice, as a payment and as a discount whose quantity is the amount
  // paid. A subtotal of 0 adds no discount entry. Each item's total has its share of the sale's
  // discount added back: 18.50 with a share of 1.50 is sent as 20.00.
  const body = {
    registration: onlyNumbers(document.customer_cpf_cnpj_promotion),
    payment: {
      coupon: iddocument,
      total: document.total_document,
      paymethods: payments.map(describePayment),
      date: document.created.toISOString(),
    },
    discounts: [
      ...products.map(({ code, quantity }) => ({ code, quantity })),
      ...(subtotal ? [{ code: SUBTOTAL_CODE, quantity: 1 }] : []),
      ...cashback.map(({ total_payment: quantity }) => ({ code: CASHBACK_CODE, quantity })),
    ],
    discounts_subtotal: [],
    items: lines.map(line => ({
      ...describeClubItem(line, line.unit),
      // The club takes a discount on the whole sale off by itself.
      total_value: roundDecimals(line.total_item + (line.prorated_discount ?? 0), 2),
    })),
  }
  await cresceVendasService(state, '/admin/api/v2/shops', body, 'Erro ao enviar documento final.')
}

function describePayment(payment: DocumentPaymentRecord) {
  // A missing or unlisted type falls to the empty object and so to OTHER_PAYMENT, with null for
  // splits and bin. A credit card in 3 installments without a stored bin gives paymethod 3, splits
  // 3 and bin '000000'.
  const { paymethod = OTHER_PAYMENT, hasSplits, isCard } = PAYMENT_CODES[payment.paymentmethod_type ?? ''] ?? {}
  return {
    paymethod,
    value: payment.total_payment,
    splits: hasSplits ? (payment.installments ?? 1) : null,
    bin: isCard ? payment.card_bin || '000000' : null,
  }
}

export async function cancelCresceVendasDocument(state: SettingsState, iddocument: string): Promise<void> {
  await cresceVendasService(state, '/admin/api/v2/shops/cancel', { coupon: iddocument }, 'Erro ao cancelar documento.')
}
