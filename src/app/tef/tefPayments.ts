import { onlyNumbers } from '@/helper/Function/identifiers'
import type { SalePayment, TefReversal } from '@/type/SalePayment'

/** A charge that the terminal's own TEF client made. */
export function isTefPayment(payment: Pick<SalePayment, 'tefmodel' | 'card_nsu'>): boolean {
  return Boolean(payment.tefmodel && String(payment.card_nsu ?? '').trim())
}

/** The charge went back to the customer, or is on its way: it pays nothing any more. */
export function isTefReversed({ tef_reversal }: Pick<SalePayment, 'tef_reversal'>): boolean {
  return tef_reversal === 'done' || tef_reversal === 'requested'
}

export function hasTefPayment(payments: readonly SalePayment[] | null | undefined): boolean {
  return payments?.some(isTefPayment) ?? false
}

/** What the audit of a cancelled sale keeps of its payments: never a whole card number. */
export function summarizePaymentsForAudit(payments: readonly SalePayment[]) {
  return payments.map(payment => {
    const digits = onlyNumbers(payment.card_number)
    return {
      paymentmethod_name: payment.name,
      type: payment.type,
      value: payment.value,
      tefmodel: payment.tefmodel ?? null,
      card_brand: payment.card_brand ?? null,
      card_last_digits: digits.length < 4 ? null : digits.slice(-4),
      card_nsu: payment.card_nsu ?? null,
      card_authorization_code: payment.card_authorization_code ?? null,
      card_receipt_date: payment.card_receipt_date ?? null,
      card_receipt_time: payment.card_receipt_time ?? null,
      tef_reversal: payment.tef_reversal ?? null,
    }
  })
}

const BY_GRAVITY: readonly TefReversal[] = ['failed', 'requested', 'skipped', 'done']

/** The state that the store's owner must hear of first. */
export function summarizeTefReversal(states: readonly (TefReversal | null | undefined)[]): TefReversal | null {
  return BY_GRAVITY.find(state => states.includes(state)) ?? null
}
