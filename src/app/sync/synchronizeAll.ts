import type { AppThunk } from '@/core/store'
import { dbUpdateLastSignal } from '@/helper/Database/dbUpdateLastSignal'
import { documentCancellationStep } from '@/sync/download/synchronizeDocumentCancellation'
import { documentFiscalStep } from '@/sync/download/synchronizeDocumentFiscal'
import { documentTriggerStep } from '@/sync/download/synchronizeDocumentTrigger'
import { paymentMethodStep } from '@/sync/download/synchronizePaymentMethod'
import { productStep } from '@/sync/download/synchronizeProduct'
import { promotionStep } from '@/sync/download/synchronizePromotion'
import { settingsStep } from '@/sync/download/synchronizeSettings'
import { userStep } from '@/sync/download/synchronizeUser'
import { promoteContingencyDocuments, realignContingencyDocuments } from '@/sync/upload/contingencyDocuments'
import { presaleStep } from '@/sync/upload/reconcileOfflinePresales'
import { cashierControlStep } from '@/sync/upload/synchronizeCashierControl'
import { documentStep } from '@/sync/upload/synchronizeDocument'
import { suspiciousActionStep } from '@/sync/upload/synchronizeSuspiciousAction'
import { uselessNumberStep } from '@/sync/upload/synchronizeUselessNumber'
import { verantisStep } from '@/sync/upload/synchronizeVerantisCancellation'
import { checkStorageSpace } from './checkStorageSpace'
import { isHeldBack } from './isHeldBack'
import { runStep, type StepOutcome, type SynchronizationStep } from './runStep'

export interface PassResult {
  /** false when a sequential pass gave way to a sale or a critical write; the next one goes on from there. */
  completed: boolean
  /** How many steps failed. */
  failed: number
}

/** In the order of a pass: what the terminal produced leaves first. */
const passSteps = (): SynchronizationStep[] => [
  cashierControlStep(),
  documentStep(),
  verantisStep(),
  documentCancellationStep(),
  documentFiscalStep(),
  presaleStep(),
  documentTriggerStep(),
  paymentMethodStep(),
  userStep(),
  promotionStep(),
  productStep(),
  uselessNumberStep(),
  suspiciousActionStep(),
  settingsStep(),
]

/** Where the next sequential pass begins: at the step that the last one did not run. */
const sequence = { nextIndex: 0 }

/**
 * One synchronization pass: sends what the terminal produced, fetches what the store's back office owns. In parallel it
 * runs to its end; one step after the other it gives way to the operator.
 */
export function synchronizeAll(full = false, parallel = true): AppThunk<Promise<PassResult>> {
  return async (dispatch, getState) => {
    void checkStorageSpace()
    try {
      if (!isHeldBack(getState())) {
        await promoteContingencyDocuments()
        await realignContingencyDocuments(getState)
      }
      return await dispatch(parallel ? runTogether(full) : runInSequence(full))
    } finally {
      await dbUpdateLastSignal()
    }
  }
}

function runTogether(full: boolean): AppThunk<Promise<PassResult>> {
  return async dispatch => {
    const outcomes = await Promise.all(passSteps().map(step => dispatch(runStep(step, full))))
    return summarize(true, outcomes)
  }
}

function runInSequence(full: boolean): AppThunk<Promise<PassResult>> {
  return async (dispatch, getState) => {
    const steps = passSteps()
    const first = sequence.nextIndex
    const outcomes: StepOutcome[] = []
    for (let count = 0; count < steps.length; count++) {
      const index = (first + count) % steps.length
      if (isHeldBack(getState())) {
        sequence.nextIndex = index
        return summarize(false, outcomes)
      }
      outcomes.push(await dispatch(runStep(steps[index], full)))
    }
    sequence.nextIndex = 0
    return summarize(true, outcomes)
  }
}

function summarize(completed: boolean, outcomes: StepOutcome[]): PassResult {
  return { completed, failed: outcomes.filter(outcome => outcome === 'failed').length }
}
