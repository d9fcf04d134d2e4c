/*
 * Promotes held contingency documents, then runs four steps one after the other if a document or a
 * cashier waits. It keeps no position between calls, so a pass that gave way begins again at the
 * first step.
 */
import type { AppThunk } from '@/core/store'
import { isCriticalWriteInProgress } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { documentCancellationStep } from '@/sync/download/synchronizeDocumentCancellation'
import { documentFiscalStep } from '@/sync/download/synchronizeDocumentFiscal'
import { promoteContingencyDocuments } from '@/sync/upload/contingencyDocuments'
import { cashierControlStep, findWaitingCashiers } from '@/sync/upload/synchronizeCashierControl'
import { documentStep } from '@/sync/upload/synchronizeDocument'
import { SYNCHRONIZATION_WAITING } from '@/type/database'
import { isHeldBack } from './isHeldBack'
import { runStep } from './runStep'

/** The pass while nobody is logged in: cashiers, documents and their news, and only when something waits. */
export function synchronizePendingDocuments(): AppThunk<Promise<{ completed: boolean }>> {
  return async (dispatch, getState) => {
    if (isCriticalWriteInProgress()) return { completed: false }
    // Comes before the count: a held document that becomes waiting here must be counted below.
    await promoteContingencyDocuments()
    const waitingDocuments = await db.document.where('synchronization').equals(SYNCHRONIZATION_WAITING).count()
    if (waitingDocuments === 0 && (await findWaitingCashiers()).length === 0) return { completed: true }

    for (const step of [cashierControlStep(), documentStep(), documentCancellationStep(), documentFiscalStep()]) {
      // Asked before each step; a step that has begun is not interrupted.
      if (isHeldBack(getState())) return { completed: false }
      // The outcome is dropped, so a failed step still leaves the pass completed.
      await dispatch(runStep(step, false))
    }
    return { completed: true }
  }
}
