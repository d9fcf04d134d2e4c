/*
 * Declares how the 'promotion' table is downloaded, by handing its names and record count to
 * `createTableStep`, and gives callers a thunk that runs just this step.
 */
import type { AppThunk } from '@/core/store'
import { countActivePromotions } from '@/sync/countRecords'
import { type SynchronizationStep, startStep } from '@/sync/runStep'
import { createTableStep } from './createTableStep'

export function promotionStep(): SynchronizationStep {
  return createTableStep({
    table: 'promotion',
    subject: 'promoções',
    busyFlag: 'synchronizingPromotion',
    countRecords: countActivePromotions,
  })
}

export function synchronizePromotion(full?: boolean): AppThunk<Promise<true | undefined>> {
  return startStep(promotionStep(), full)
}
