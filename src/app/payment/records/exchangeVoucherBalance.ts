import { db } from '@/helper/Database/database'
import { roundDecimals } from '@/helper/Function/numbers'
import type { DocumentRecord } from '@/type/database'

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

/** In a transaction over `document` it is a part of that. */
export async function giveVoucherBack(iddocument: string, amount: number): Promise<void> {
  const voucher = db.document.where('iddocument').equals(iddocument)
  await voucher.modify(document => {
    Object.assign(document, describeVoucherUse(getUsedValue(document) - amount, document.total_document))
  })
}

/**
 * Vouchers that paid cancelled documents pay others again; a rest that went out in cash stays paid out. For a transaction
 * over `document` and `documentpayment`.
 */
export async function releaseVouchersOfDocuments(documents: readonly DocumentRecord[]): Promise<void> {
  const payments = db.documentpayment.where('iddocument').anyOf(documents.map(({ iddocument }) => iddocument))
  for (const { iddocumentreturn, total_payment } of await payments.toArray()) {
    if (iddocumentreturn) await giveVoucherBack(iddocumentreturn, total_payment)
  }
}
