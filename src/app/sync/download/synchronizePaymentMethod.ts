/*
 * Sets up the download of the 'paymentmethod' table through `createTableStep` and a thunk that
 * runs it alone, with a backfill hooked in before the download.
 */
import type { AppThunk } from '@/core/store'
import { countPaymentMethods } from '@/sync/countRecords'
import { type SynchronizationStep, startStep } from '@/sync/runStep'
import { backfillOnce } from './backfill'
import { createTableStep } from './createTableStep'

export function paymentMethodStep(): SynchronizationStep {
  return createTableStep({
    table: 'paymentmethod',
    subject: 'métodos de pagamento',
    busyFlag: 'synchronizingPaymentMethod',
    countRecords: countPaymentMethods,
    // The marker named here has to be the one that this table uses in `TABLE_TRANSFERS`.
    before: () => backfillOnce(['paymentMethodRequireNsuBackfillDone'], 'paymentMethodSynchronizedAt'),
  })
}

export function synchronizePaymentMethod(full?: boolean): AppThunk<Promise<true | undefined>> {
  return startStep(paymentMethodStep(), full)
}
