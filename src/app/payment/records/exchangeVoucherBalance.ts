import { db } from '@/helper/Database/database'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import type { DocumentRecord } from '@/type/database'
import { isActive } from './documentKinds'
import { readUnsentPayments } from './readUnsentPayments'

/** What the voucher of a return is still worth: its document keeps what sales have taken from it. */

/** Less than this is nothing. */
export const VOUCHER_TOLERANCE = 0.001

export function getUsedValue({ exchange_voucher_used_value }: DocumentRecord): number {
  return Number(exchange_voucher_used_value ?? 0)
}

export function getVoucherBalance(document: DocumentRecord): number {
  return roundDecimals(Number(document.total_document) - getUsedValue(document), 2)
}

/** The fields of a voucher of which this much is used. */
export function describeVoucherUse(
  used: number,
  total: number,
): Pick<DocumentRecord, 'exchange_voucher_used' | 'exchange_voucher_used_value'> {
  const value = Math.max(0, roundDecimals(used, 2))
  return {
    exchange_voucher_used_value: value,
    exchange_voucher_used: value >= total - VOUCHER_TOLERANCE ? 'S' : null,
  }
}

/** A voucher as the Portal knows it, with what sales took from it that are still on their way there. */
export async function withUnsentVoucherUse(voucher: DocumentRecord): Promise<DocumentRecord> {
  const payments = await readUnsentPayments(({ iddocumentreturn }) => iddocumentreturn === voucher.iddocument)
  if (payments.length === 0) return voucher
  const isClosed = payments.some(({ exchange_voucher_closed }) => exchange_voucher_closed === 1)
  const used = getUsedValue(voucher) + sumBy(payments, ({ total_payment }) => total_payment)
  return { ...voucher, ...describeVoucherUse(isClosed ? voucher.total_document : used, voucher.total_document) }
}

/** What the documents of this terminal took from the voucher of a return. Null once a rest went out in cash: no payment tells how much. */
export async function sumOwnUse({ iddocument, created }: DocumentRecord): Promise<number | null> {
  const payments = await db.documentpayment
    .where('created')
    .aboveOrEqual(created)
    .filter(payment => payment.iddocumentreturn === iddocument && payment.tef_reversal !== 'done')
    .toArray()
  if (payments.some(({ exchange_voucher_closed }) => exchange_voucher_closed === 1)) return null
  const documents = await db.document.bulkGet(payments.map(payment => payment.iddocument))
  const paid = documents.map((document, index) => (document && isActive(document) ? payments[index] : undefined))
  return sumBy(paid, payment => payment?.total_payment ?? 0)
}

/** In a transaction over `document` it is a part of that. */
export async function giveVoucherBack(iddocument: string, amount: number): Promise<void> {
  const voucher = db.document.where('iddocument').equals(iddocument)
  await voucher.modify(document => {
    Object.assign(document, describeVoucherUse(getUsedValue(document) - amount, document.total_document))
  })
}

/**
 * Vouchers that paid these documents pay others again; a rest that went out in cash stays paid out. A payment of a budget may
 * have gone back while it was billed. For a transaction over `document` and `documentpayment`, before it cancels the
 * documents: one that is cancelled already has given its vouchers back.
 */
export async function releaseVouchersOfDocuments(iddocuments: readonly string[]): Promise<void> {
  const documents = (await db.document.bulkGet([...iddocuments])).flatMap(document => document ?? [])
  const active = documents.filter(isActive).map(({ iddocument }) => iddocument)
  const payments = db.documentpayment.where('iddocument').anyOf(active)
  for (const { iddocumentreturn, total_payment, tef_reversal } of await payments.toArray()) {
    if (iddocumentreturn && tef_reversal !== 'done') await giveVoucherBack(iddocumentreturn, total_payment)
  }
}
