import type { AppThunk } from '@/core'
import { db, isCriticalWriteInProgress } from '@/helper/Database'
import { SYNCHRONIZATION_WAITING } from '@/type/database'
import { documentCancellationStep } from './download/synchronizeDocumentCancellation'
import { documentFiscalStep } from './download/synchronizeDocumentFiscal'
import { isHeldBack } from './isHeldBack'
import { runStep } from './runStep'
import { promoteContingencyDocuments } from './upload/contingencyDocuments'
import { cashierControlStep, findWaitingCashiers } from './upload/synchronizeCashierControl'
import { documentStep } from './upload/synchronizeDocument'

/** The pass while nobody is logged in: cashiers, documents and their news, and only when something waits. */
export function synchronizePendingDocuments(): AppThunk<Promise<{ completed: boolean }>> {
  return async (dispatch, getState) => {
    if (isCriticalWriteInProgress()) return { completed: false }
    await promoteContingencyDocuments()
    const waitingDocuments = await db.document.where('synchronization').equals(SYNCHRONIZATION_WAITING).count()
    if (waitingDocuments === 0 && (await findWaitingCashiers()).length === 0) return { completed: true }

    for (const step of [cashierControlStep(), documentStep(), documentCancellationStep(), documentFiscalStep()]) {
      if (isHeldBack(getState())) return { completed: false }
      await dispatch(runStep(step, false))
    }
    return { completed: true }
  }
}
