import type { AppThunk } from '@/core'
import { countActivePromotions } from '../countRecords'
import { type SynchronizationStep, startStep } from '../runStep'
import { createTableStep } from './createTableStep'

export function promotionStep(): SynchronizationStep {
  return createTableStep({
    table: 'promotion',
    subject: 'promoções',
    busyFlag: 'synchronizingPromotion',
    countRecords: countActivePromotions,
  })
}

export function synchronizePromotion(full?: boolean, done?: () => void): AppThunk<Promise<true | undefined>> {
  return startStep(promotionStep(), full, done)
}
