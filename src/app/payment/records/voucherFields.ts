import { db } from '@/helper/Database/database'
import { roundDecimals } from '@/helper/Function/numbers'
import type { DocumentRecord } from '@/type/database'
import { isActive } from './documentKinds'

/**
 * The fields of a return's document that say how much of its voucher is used. Here they know this checkout's sales only: what
 * the voucher is still worth in the store, `findExchangeVoucher` answers.
 */

/** The field of a return that leaves nothing to spend: it gave cash, or was taken back. */
export const NO_VOUCHER = { exchange_voucher_used: 'S' } as const

/** Less than this is nothing. */
export const VOUCHER_TOLERANCE = 0.001

export function getUsedValue(voucher: DocumentRecord): number {
  const isUsedUp = voucher.exchange_voucher_used === 'S'
  return Number((isUsedUp ? voucher.total_document : voucher.exchange_voucher_used_value) ?? 0)
}

export function getVoucherBalance(document: DocumentRecord): number {
  return roundDecimals(Number(document.total_document) - getUsedValue(document), 2)
}

/** The fields of a voucher of which this much is used. */
export function describeVoucherUse(
  used: number,
  total: number,
): Pick<DocumentRecord, 'exchange_voucher_used' | 'exchange_voucher_used_value'> {
  const value = Math.min(total, Math.max(0, roundDecimals(used, 2)))
  return {
    exchange_voucher_used_value: value,
    exchange_voucher_used: value >= total - VOUCHER_TOLERANCE ? 'S' : null,
  }
}

/** In a transaction over `document` it is a part of that. The return of another checkout is not stored here. */
export async function takeFromVoucher(iddocument: string, amount: number): Promise<void> {
  const voucher = db.document.where('iddocument').equals(iddocument)
  await voucher.modify(document => {
    Object.assign(document, describeVoucherUse(getUsedValue(document) + amount, document.total_document))
  })
}

export const giveVoucherBack = (iddocument: string, amount: number) => takeFromVoucher(iddocument, -amount)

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
