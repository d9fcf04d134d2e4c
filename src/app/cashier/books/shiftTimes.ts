/**
 * A document belongs to a cashier by its time. When a clock that was ahead is corrected, later documents are dated before
 * earlier ones. Documents keep the right time, which the tax authority checks; the shift's own times make room for them.
 */

import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { createdIn } from '@/payment/records/readDocumentRows'
import type { CashierControlRecord } from '@/type/database'

/**
 * The times of a new cashier. Documents that are stored already do not belong to it, even if a wrong clock dated them
 * later.
 */
export async function getOpeningTimes(): Promise<
  Pick<CashierControlRecord, 'created' | 'opened' | 'earlierDocuments'>
> {
  const opened = trustedNow()
  const earlierDocuments = await createdIn(db.document, { start: opened }).primaryKeys()
  return { created: opened, opened, ...(earlierDocuments.length > 0 && { earlierDocuments }) }
}

/**
 * Moves the opening of open cashiers back to this time, where it lies after it. Inside a transaction, that one must
 * cover `cashiercontrol` and `document`.
 */
export async function moveOpeningBackTo(time: Date): Promise<void> {
  const openedLater = await db.cashiercontrol.where('opened').above(time).toArray()
  for (const cashier of openedLater.filter(({ closed }) => !closed)) {
    const passed = await createdIn(db.document, { start: time, end: cashier.opened }).primaryKeys()
    const earlierDocuments = [...(cashier.earlierDocuments ?? []), ...passed]
    await db.cashiercontrol.update(cashier.idcashiercontrol, {
      opened: time,
      ...(earlierDocuments.length > 0 && { earlierDocuments }),
    })
  }
}

/** Now, or just after the last document of the shift when that one is dated later. */
export async function getClosingTime({ earlierDocuments = [] }: CashierControlRecord, now: Date): Promise<Date> {
  const last = await createdIn(db.document, { start: now })
    .filter(({ iddocument }) => !earlierDocuments.includes(iddocument))
    .last()
  return last ? new Date(Number(last.created) + 1) : now
}

/** The last cashier closed since local midnight: the one that may still be corrected. */
export async function findCashierClosedToday(): Promise<CashierControlRecord | null> {
  const midnight = trustedNow()
  midnight.setHours(0, 0, 0, 0)
  return (await db.cashiercontrol.where('closed').aboveOrEqual(midnight).last()) ?? null
}
