/*
 * Uploads cashier records, with their payment methods and movements, to the Portal in one request
 * per pass. Closed cashiers that wait are taken first, and open ones fill what is left of the
 * batch. Only those that were closed when they were read are marked as sent, so an open one is
 * picked up again by the next pass. An unusable answer ends the pass before any record is marked
 * or the time of synchronization is saved.
 */
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { logLines, type SynchronizationStep, startStep } from '@/sync/runStep'
import { type CashierControlRecord, SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING } from '@/type/database'
import { markSent } from './markSent'
import { batchSize, takeOldest } from './takeOldest'

export function cashierControlStep(): SynchronizationStep {
  return { busyFlag: 'synchronizingCashierControl', log: logLines('controle de caixa'), work: uploadCashiers }
}

export function synchronizeCashierControl(full?: boolean): AppThunk<Promise<true | undefined>> {
  return startStep(cashierControlStep(), full)
}

/** Closed cashiers that the Portal does not have yet. */
export function findWaitingCashiers(): Promise<CashierControlRecord[]> {
  return db.cashiercontrol
    .where('synchronization')
    .equals(SYNCHRONIZATION_WAITING)
    .filter(cashier => Boolean(cashier.closed))
    .toArray()
}

/** Sends closed cashiers once, and the open ones with every pass: the store follows them from the back office. */
function uploadCashiers(full: boolean): AppThunk<Promise<void>> {
  return async dispatch => {
    const limit = batchSize(full)
    const open = await db.cashiercontrol
      .filter(cashier => !cashier.closed && cashier.synchronization !== SYNCHRONIZATION_HELD)
      .toArray()
    // Each group is cut to the limit on its own, then the joined list once more, with the closed
    // ones in front. With a limit of 10, 7 closed and 5 open cashiers give 7 closed and 3 open; 10
    // closed ones leave no room for an open one.
    const cashiers = [...takeOldest(await findWaitingCashiers(), limit), ...takeOldest(open, limit)].slice(0, limit)
    if (cashiers.length === 0) return

    const records = await Promise.all(cashiers.map(attachRows))
    const answer = await server.post('/synchronize/cashiercontrol', { cashiercontrol: JSON.stringify(records) })
    const { time } = requireAnswer(answer).data
    // Closed as they were read: one that was closed meanwhile still has to send its closing.
    await markSent(
      db.cashiercontrol,
      cashiers.filter(cashier => cashier.closed),
    )
    await dispatch(saveSettings({ synchronization: { cashierControlSynchronizedAt: time } }))
  }
}

/**
 * The rows are read when the batch is sent and nested under their table names, so an open cashier
 * carries the movements it has at that moment.
 */
async function attachRows(cashier: CashierControlRecord): Promise<object> {
  const { idcashiercontrol } = cashier
  const [cashiercontrolpaymentmethod, cashiercontrolmovement] = await Promise.all([
    db.cashiercontrolpaymentmethod.where({ idcashiercontrol }).toArray(),
    db.cashiercontrolmovement.where({ idcashiercontrol }).toArray(),
  ])
  return { ...cashier, cashiercontrolpaymentmethod, cashiercontrolmovement }
}
