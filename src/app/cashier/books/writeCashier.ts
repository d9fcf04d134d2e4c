/** The opening, the closing and its correction: each is stored with its amounts, all or nothing. */

import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import type { CashierRow } from '@/type/CashierRow'
import { type CashierControlRecord, SYNCHRONIZATION_WAITING, type UserRecord } from '@/type/database'
import { getClosingTime, getOpeningTimes, moveOpeningBackTo } from './shiftTimes'

/**
 * `document` is in the scope because the functions of `shiftTimes` read it. Work that touches a
 * further table fails here until that table is added, and any error undoes all writes of the call.
 */
function write(work: () => Promise<void>): Promise<void> {
  return runCriticalWrite(() =>
    db.transaction('rw', db.cashiercontrol, db.cashiercontrolpaymentmethod, db.document, work),
  )
}

/**
 * Each row becomes a new record under a fresh id; an amount left empty is stored as 0.
 */
async function addAmounts(idcashiercontrol: string, operation: 'open' | 'close', rows: CashierRow[]): Promise<void> {
  await db.cashiercontrolpaymentmethod.bulkAdd(
    rows.map(row => ({
      idcashiercontrolpaymentmethod: crypto.randomUUID(),
      created: trustedNow(),
      idcashiercontrol,
      idpaymentmethod: row.idpaymentmethod,
      paymentmethod_name: row.name,
      operation,
      amount: row.value ?? 0,
    })),
  )
}

export function writeOpening(
  idcashiercontrol: string,
  { iduser, name }: UserRecord,
  rows: CashierRow[],
): Promise<void> {
  return write(async () => {
    // Read inside the transaction, so no document can be stored between listing the earlier ones
    // and adding the cashier.
    const times = await getOpeningTimes()
    await db.cashiercontrol.add({
      idcashiercontrol,
      ...times,
      iduser,
      user_name: name,
      synchronization: SYNCHRONIZATION_WAITING,
    })
    await addAmounts(idcashiercontrol, 'open', rows)
  })
}

export function writeClosing(cashier: CashierControlRecord, rows: CashierRow[], observation: string): Promise<void> {
  const { idcashiercontrol } = cashier
  return write(async () => {
    const now = trustedNow()
    // Must come first: with an opening at 10:00 and a corrected clock at 09:30, the shift would
    // otherwise end before it began. The move may also extend `earlierDocuments`, so the cashier
    // is read again for the closing time instead of using the one passed in.
    await moveOpeningBackTo(now)
    const closed = await getClosingTime((await db.cashiercontrol.get(idcashiercontrol)) ?? cashier, now)
    await db.cashiercontrol.update(idcashiercontrol, { closed, observation, synchronization: SYNCHRONIZATION_WAITING })
    await addAmounts(idcashiercontrol, 'close', rows)
  })
}

/** The rows keep their identities, so the Portal replaces the closing that it has. */
export function writeCorrection(idcashiercontrol: string, rows: CashierRow[], observation: string): Promise<void> {
  // `closed` stays untouched, so a correction never changes which documents belong to the shift.
  return write(async () => {
    const updated = trustedNow()
    await db.cashiercontrol.update(idcashiercontrol, { observation, updated, synchronization: SYNCHRONIZATION_WAITING })
    for (const { idcashiercontrolpaymentmethod: id, value } of rows) {
      if (id) await db.cashiercontrolpaymentmethod.update(id, { amount: value ?? 0, updated })
    }
    // Rows without an identity have no stored closing amount yet and are added as new ones.
    const missing = rows.filter(row => !row.idcashiercontrolpaymentmethod)
    await addAmounts(idcashiercontrol, 'close', missing)
  })
}
