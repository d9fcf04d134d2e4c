/*
 * Tells the Portal which abandoned Verantis transactions to cancel, sending only their Portal ids.
 * A pass takes the least recently updated ones and marks them after a valid answer. One condition
 * decides both what is sent and what may be marked. Unlike the other uploads here, it saves no
 * time of synchronization.
 */
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { logLines, type SynchronizationStep, startStep } from '@/sync/runStep'
import { SYNCHRONIZATION_SENT, SYNCHRONIZATION_WAITING, type VerantisTransaction } from '@/type/database'
import { batchSize } from './takeOldest'

export function verantisStep(): SynchronizationStep {
  return { busyFlag: 'synchronizingVerantis', log: logLines('cancelamentos Verantis'), work: uploadCancellations }
}

export function synchronizeVerantisCancellation(full?: boolean): AppThunk<Promise<true | undefined>> {
  return startStep(verantisStep(), full)
}

/** Without the Portal's id there is nothing to cancel yet: left out, such a record holds back no other. */
const isWaitingCancellation = ({ synchronization, state, operation, portalTransactionId }: VerantisTransaction) =>
  synchronization === SYNCHRONIZATION_WAITING &&
  state === 'abandoned' &&
  operation === 'cancel' &&
  Boolean(portalTransactionId)

/** Gives back the club's benefits of sales that were abandoned after their validation. */
function uploadCancellations(full: boolean): AppThunk<Promise<void>> {
  return async () => {
    // Filtering comes before the cut to the batch size; the other way round, ten records without a
    // Portal id could fill every batch.
    const waiting = await db.verantistransaction
      .where('synchronization')
      .equals(SYNCHRONIZATION_WAITING)
      .filter(isWaitingCancellation)
      .sortBy('updated')
    const sent = waiting.slice(0, batchSize(full))
    if (sent.length === 0) return

    const records = sent.map(({ portalTransactionId }) => ({ verantis_transaction_id: portalTransactionId }))
    requireAnswer(await server.post('/synchronize/verantis', { verantis: JSON.stringify(records) }))
    // The condition is checked again on the stored records, because they may have changed during
    // the request. One that is no longer an abandoned, waiting cancellation keeps its state and
    // its time.
    await db.verantistransaction
      .where('idverantistransaction')
      .anyOf(sent.map(transaction => transaction.idverantistransaction))
      .filter(isWaitingCancellation)
      .modify({ synchronization: SYNCHRONIZATION_SENT, updated: trustedNow() })
  }
}
