/*
 * Uploads suspicious actions to the Portal, either as a step of a synchronization pass or through
 * a background sender. Both use the same upload and the same busy flag. The pass first turns held
 * label weight releases into waiting records, whereas the background sender takes only what
 * already waits. Records are marked as sent after a valid answer, so a failed attempt leaves them
 * for the next run.
 */
import { HelperSynchronizer } from '@/core/slices/HelperSynchronizer'
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { type PortalOptions, server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { logLines, type SynchronizationStep } from '@/sync/runStep'
import { SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING } from '@/type/database'
import { markSent } from './markSent'
import { takeOldest } from './takeOldest'

/** How a run of a background sender ended. */
export type SendOutcome = 'sent' | 'empty' | 'more' | 'busy' | 'error'

const BATCH = 50
const BATCH_WHEN_FULL = 200
const HELD_RELEASE_MS = 60_000
/**
 * Used by the background sender only; a pass sends with the client's defaults.
 */
const FAST: PortalOptions = { timeout: 8_000, redundance: false }

export function suspiciousActionStep(): SynchronizationStep {
  return {
    busyFlag: 'synchronizingSuspiciousAction',
    log: logLines('ações suspeitas'),
    // Releasing comes first, so that the actions it sets to waiting can go with the upload of the
    // same pass.
    work: full => async dispatch => {
      await dispatch(releaseHeldActions())
      await dispatch(uploadActions(full ? BATCH_WHEN_FULL : BATCH))
    },
  }
}

/**
 * Sends the audit records in the background: tries once and quietly, and answers how it went. It shares the busy flag of
 * the step, so that no batch goes twice.
 */
export function synchronizeSuspiciousAction(): AppThunk<Promise<SendOutcome>> {
  return async (dispatch, getState) => {
    // Nothing is awaited between this check and the raising of the flag, so two runs cannot both
    // find it free.
    if (getState().HelperSynchronizer.synchronizingSuspiciousAction) return 'busy'
    dispatch(HelperSynchronizer.updateReducer({ synchronizingSuspiciousAction: true }))
    try {
      // The await is needed: with the bare promise returned, a rejection would bypass the catch,
      // and the finally would clear the flag while the upload was still running.
      return await dispatch(uploadActions(BATCH, FAST))
    } catch (error) {
      console.warn('As ações suspeitas não foram enviadas; nova tentativa em instantes.', error)
      return 'error'
    } finally {
      dispatch(HelperSynchronizer.updateReducer({ synchronizingSuspiciousAction: false }))
    }
  }
}

/** Releases of a label's weight wait for their sale to end; those of an ended one go now. */
function releaseHeldActions(): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    const { labelWeightReleaseActionIds } = getState().SceneSale
    // At 12:01:00 this gives 12:00:00, and an action created at that very moment is already
    // released.
    const latest = trustedNow().getTime() - HELD_RELEASE_MS
    await db.suspiciousaction
      .where('synchronization')
      .equals(SYNCHRONIZATION_HELD)
      .filter(
        ({ actiontype, created, idsuspiciousaction }) =>
          actiontype === 'cashier-label-weight-release' &&
          created.getTime() <= latest &&
          !labelWeightReleaseActionIds.includes(idsuspiciousaction),
      )
      .modify({ synchronization: SYNCHRONIZATION_WAITING })
  }
}

function uploadActions(limit: number, options?: PortalOptions): AppThunk<Promise<SendOutcome>> {
  return async dispatch => {
    const waiting = await db.suspiciousaction.where('synchronization').equals(SYNCHRONIZATION_WAITING).toArray()
    const suspiciousaction = takeOldest(waiting, limit)
    if (suspiciousaction.length === 0) return 'empty'

    const { time } = requireAnswer(
      await server.post('/synchronize/suspiciousaction', { suspiciousaction }, options),
    ).data
    await markSent(db.suspiciousaction, suspiciousaction)
    await dispatch(saveSettings({ synchronization: { suspiciousactionSynchronizedAt: time } }))
    // A full batch only suggests that more waits: with exactly 50 records the answer is 'more',
    // and the next run finds the queue empty.
    return suspiciousaction.length === limit ? 'more' : 'sent'
  }
}
