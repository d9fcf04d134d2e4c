/**
 * A voucher changes just before the sale does: it counts as used before its payment stands in the sale, and is worth its
 * value again before the payment leaves it. A power cut in between must cost neither the customer nor the store.
 */

import { flushStorage } from '@/core/flushStorage'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { parseJson } from '@/helper/Function/json'
import type { DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import { describeVoucherUse, getUsedValue, giveVoucherBack } from './voucherFields'

type VoucherFields = ReturnType<typeof describeVoucherUse>

interface BegunUse {
  iddocument: string
  /** The voucher while the sale lacks its payment. */
  before: VoucherFields
  /** The voucher once the sale has its payment. */
  after: VoucherFields
}

const KEY = 'exchangeVoucherUse'

/** Several while a sale is cancelled. */
const readBegunUses = () => parseJson<BegunUse[]>(storage.getItem(KEY), [])

/** Takes this much from the voucher; its payment joins the sale next. The return of another checkout is not stored here. */
export async function beginVoucherUse(iddocument: string, amount: number): Promise<void> {
  const document = await db.document.get(iddocument)
  if (!document) return
  const { after } = await noteVoucherUse(document, getUsedValue(document), getUsedValue(document) + amount)
  await db.document.update(iddocument, after)
}

/** Gives the voucher its value again; its payment leaves the sale next. */
export async function beginVoucherReturn(iddocument: string, amount: number): Promise<void> {
  const document = await db.document.get(iddocument)
  if (document) await noteVoucherUse(document, getUsedValue(document) - amount, getUsedValue(document))
  await giveVoucherBack(iddocument, amount)
}

async function noteVoucherUse(
  { iddocument, total_document }: DocumentRecord,
  usedBefore: number,
  usedAfter: number,
): Promise<BegunUse> {
  const [before, after] = [usedBefore, usedAfter].map(used => describeVoucherUse(used, total_document))
  const use: BegunUse = { iddocument, before, after }
  const others = readBegunUses().filter(other => other.iddocument !== iddocument)
  storage.setItem(KEY, JSON.stringify([...others, use]))
  await flushStorage()
  return use
}

/** The sale has changed as well: once that is on the disk, the voucher stays as it is. */
export async function endVoucherUse(): Promise<void> {
  await flushStorage()
  storage.removeItem(KEY)
}

/** After a start: each voucher is worth what the payments of the restored sale leave of it. */
export async function settleVoucherUse(payments: readonly SalePayment[]): Promise<void> {
  for (const use of readBegunUses()) {
    const isPaying = payments.some(({ iddocumentreturn }) => iddocumentreturn === use.iddocument)
    const [wrong, right] = isPaying ? [use.before, use.after] : [use.after, use.before]
    const isWrong = (voucher: DocumentRecord) => getUsedValue(voucher) === wrong.exchange_voucher_used_value
    await db.document.where({ iddocument: use.iddocument }).filter(isWrong).modify(right)
  }
  storage.removeItem(KEY)
}
