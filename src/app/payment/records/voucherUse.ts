/** A voucher counts as used before its payment stands in the sale: a power cut in between must not cost the customer its value. */

import { flushStorage } from '@/core/flushStorage'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { parseJson } from '@/helper/Function/json'
import type { DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import { describeVoucherUse, getUsedValue } from './exchangeVoucherBalance'

type VoucherFields = ReturnType<typeof describeVoucherUse>

interface BegunUse {
  iddocument: string
  before: VoucherFields
  after: VoucherFields
}

const KEY = 'exchangeVoucherUse'

/** Writes down that this much of the voucher is used. */
export async function beginVoucherUse(document: DocumentRecord, used: number): Promise<void> {
  const { iddocument, total_document } = document
  const before = describeVoucherUse(getUsedValue(document), total_document)
  const after = describeVoucherUse(used, total_document)
  storage.setItem(KEY, JSON.stringify({ iddocument, before, after } satisfies BegunUse))
  await flushStorage()
  await db.document.update(iddocument, after)
}

/** The payment stands in the sale: once that is on the disk, a power cut undoes the use no more. */
export async function endVoucherUse(): Promise<void> {
  await flushStorage()
  storage.removeItem(KEY)
}

/** After a start: a voucher whose payment never reached the sale is worth what it was before. */
export async function undoBegunVoucherUse(payments: readonly SalePayment[]): Promise<void> {
  const use = parseJson<BegunUse>(storage.getItem(KEY))
  if (use && !payments.some(({ iddocumentreturn }) => iddocumentreturn === use.iddocument)) {
    const isUnchanged = (voucher: DocumentRecord) => getUsedValue(voucher) === use.after.exchange_voucher_used_value
    await db.document.where({ iddocument: use.iddocument }).filter(isUnchanged).modify(use.before)
  }
  storage.removeItem(KEY)
}
