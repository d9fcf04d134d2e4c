/*
 * Uploads the waiting useless numbers to the Portal, oldest first, in one batch per pass. They are
 * marked as sent only after a valid answer, and the Portal's time is saved after that. If the
 * request or the answer fails, the batch keeps waiting and is taken again later.
 */
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { logLines, type SynchronizationStep, startStep } from '@/sync/runStep'
import { SYNCHRONIZATION_WAITING } from '@/type/database'
import { markSent } from './markSent'
import { batchSize, takeOldest } from './takeOldest'

export function uselessNumberStep(): SynchronizationStep {
  return { busyFlag: 'synchronizingUselessNumber', log: logLines('números inutilizados'), work: uploadUselessNumbers }
}

export function synchronizeUselessNumber(full?: boolean): AppThunk<Promise<true | undefined>> {
  return startStep(uselessNumberStep(), full)
}

function uploadUselessNumbers(full: boolean): AppThunk<Promise<void>> {
  return async dispatch => {
    // A contingency number that already has a protocol is left out but keeps its waiting state.
    // The filter runs before the batch is cut, so such numbers take no places in it.
    const waiting = await db.uselessnumber
      .where('synchronization')
      .equals(SYNCHRONIZATION_WAITING)
      .filter(number => !number.contingency || !number.sale_protocol)
      .toArray()
    const uselessnumber = takeOldest(waiting, batchSize(full))
    if (uselessnumber.length === 0) return

    const { time } = requireAnswer(await server.post('/synchronize/uselessnumber', { uselessnumber })).data
    await markSent(db.uselessnumber, uselessnumber)
    await dispatch(saveSettings({ synchronization: { uselessNumberSynchronizedAt: time } }))
  }
}
