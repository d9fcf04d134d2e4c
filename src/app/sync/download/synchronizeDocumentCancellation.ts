/*
 * Fetches the cancellations known to the Portal page by page and carries them over to the local
 * documents, their vouchers and the orders billed with them. A run sends the time of the last
 * finished one, or null for a full one, and asks for pages until one comes back short. Each page
 * is applied in a transaction of its own before the next is requested. Only after the last page
 * does the Portal's time become the new marker, so an interrupted run starts over from the old
 * one.
 */
import * as v from 'valibot'
import type { AppThunk } from '@/core/store'
import { releaseBilledOrders } from '@/delivery/order/releaseBilledOrders'
import { db } from '@/helper/Database/database'
import { parseCloudDate } from '@/helper/Function/dates'
import { getAppVersion } from '@/helper/Function/platform'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { releaseVouchersOfDocuments } from '@/payment/records/voucherFields'
import { OptionalText, read, Text } from '@/sync/client/answerShapes'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { countPendingDocuments } from '@/sync/countRecords'
import { logLines, type SynchronizationStep, startStep } from '@/sync/runStep'
import { SYNCHRONIZATION_SENT, SYNCHRONIZATION_WAITING } from '@/type/database'
import { fetchPayload } from './fetchPayload'

/**
 * Both the page size asked for and the test for another page: the two must stay equal, or the loop
 * stops early or skips rows.
 */
const PAGE = 500

/** `cancelled` is when, by the Portal's clock. */
const Cancellations = v.nullable(v.array(v.object({ reference: Text, cancelled: OptionalText })))
type Cancellation = NonNullable<v.InferOutput<typeof Cancellations>>[number]

export function documentCancellationStep(): SynchronizationStep {
  return {
    busyFlag: 'synchronizingDocumentCancellation',
    log: logLines('cancelamentos de documentos'),
    work: downloadCancellations,
    countRecords: countPendingDocuments,
    // A 404 from the Portal is marked as an expected failure of this step; other errors are not.
    isExpectedFailure: error => getHttpStatus(error) === 404,
  }
}

export function synchronizeDocumentCancellation(full?: boolean): AppThunk<Promise<true | undefined>> {
  return startStep(documentCancellationStep(), full)
}

/** Documents of this terminal that were cancelled in the back office become cancelled here. */
function downloadCancellations(full: boolean): AppThunk<Promise<void>> {
  return async dispatch => {
    const synchronization = full ? null : getLocalSettings().synchronization?.documentCancellationSynchronizedAt
    const version = await getAppVersion()
    // With 1,200 cancellations the offsets are 0, 500 and 1,000, and the third page, of 200, ends
    // the loop. With exactly 500, a second, empty page ends it.
    for (let offset = 0; ; offset += PAGE) {
      const request = { version, limit: PAGE, offset, synchronization: synchronization ?? null }
      const { time, payload } = await fetchPayload('/synchronize/documentcancellation', request)
      const cancellations = read(Cancellations, payload) ?? []
      if (cancellations.length > 0) await applyCancellations(cancellations, time)
      if (cancellations.length >= PAGE) continue
      await dispatch(saveSettings({ synchronization: { documentCancellationSynchronizedAt: time } }))
      return
    }
  }
}

async function applyCancellations(cancellations: Cancellation[], time: string): Promise<void> {
  // When a reference comes twice in a page, the last entry wins.
  const cancelledAt = new Map(cancellations.map(({ reference, cancelled }) => [reference, cancelled]))
  // Dexie refuses tables that the transaction doesn't name, so whatever the two release functions
  // touch must be listed here. If one of the steps throws, the page is undone as a whole.
  await db.transaction('rw', db.document, db.documentpayment, db.ifoodorder, db.food99order, async () => {
    await releaseVouchersOfDocuments([...cancelledAt.keys()])
    await db.document
      .where('iddocument')
      .anyOf([...cancelledAt.keys()])
      .filter(document => !document.cancelled)
      .modify(document => {
        document.status = 'cancelled'
        // A time that is absent or can't be parsed leaves null here, while the status still says
        // cancelled.
        document.cancelled = parseCloudDate(cancelledAt.get(document.iddocument))?.toISOString() ?? null
        // Only a document still waiting to be sent goes on to the lines below, which mark it as
        // sent at the Portal's time. The others keep their synchronization state.
        if (document.synchronization !== SYNCHRONIZATION_WAITING) return
        document.synchronization = SYNCHRONIZATION_SENT
        document.synchronization_server_time = parseCloudDate(time)
      })
    await releaseBilledOrders([...cancelledAt.keys()])
  })
}
