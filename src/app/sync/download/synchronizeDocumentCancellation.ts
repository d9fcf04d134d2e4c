import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { parseCloudDate } from '@/helper/Function/dates'
import { getAppVersion } from '@/helper/Function/platform'
import { readStoredSettings } from '@/helper/Function/settings/loadSettings'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { decodeSyncPayload } from '@/sync/client/decodeSyncPayload'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { server } from '@/sync/client/PortalClient'
import { INCOMPLETE_ANSWER, requireAnswer } from '@/sync/client/requireAnswer'
import { countPendingDocuments } from '@/sync/countRecords'
import { logLines, type SynchronizationStep, startStep } from '@/sync/runStep'
import { SYNCHRONIZATION_SENT, SYNCHRONIZATION_WAITING } from '@/type/database'

const PAGE = 500

interface SentCancellation {
  reference: string
  /** The Portal's time of the cancellation. */
  cancelled: string
}

export function documentCancellationStep(): SynchronizationStep {
  return {
    busyFlag: 'synchronizingDocumentCancellation',
    log: logLines('cancelamentos de documentos'),
    work: downloadCancellations,
    countRecords: countPendingDocuments,
    isExpectedFailure: error => getHttpStatus(error) === 404,
  }
}

export function synchronizeDocumentCancellation(
  full?: boolean,
  done?: () => void,
): AppThunk<Promise<true | undefined>> {
  return startStep(documentCancellationStep(), full, done)
}

/** Documents of this terminal that were cancelled in the back office become cancelled here. */
function downloadCancellations(full: boolean): AppThunk<Promise<void>> {
  return async dispatch => {
    const synchronization = full ? null : readStoredSettings().synchronization?.documentCancellationSynchronizedAt
    const version = await getAppVersion()
    for (let offset = 0; ; offset += PAGE) {
      const request = { version, limit: PAGE, offset, synchronization: synchronization ?? null }
      const { data } = requireAnswer(await server.post<{ data?: string }>('/synchronize/documentcancellation', request))
      if (!data.data) throw new Error(INCOMPLETE_ANSWER)
      const cancellations = (await decodeSyncPayload<SentCancellation[] | null>(data.data)) ?? []
      if (cancellations.length > 0) await applyCancellations(cancellations, data.time)
      if (cancellations.length >= PAGE) continue
      await dispatch(saveSettings({ synchronization: { documentCancellationSynchronizedAt: data.time } }))
      return
    }
  }
}

async function applyCancellations(cancellations: SentCancellation[], time: string): Promise<void> {
  const cancelledAt = new Map(cancellations.map(({ reference, cancelled }) => [reference, cancelled]))
  await db.document
    .where('iddocument')
    .anyOf([...cancelledAt.keys()])
    .filter(document => !document.cancelled)
    .modify(document => {
      document.status = 'cancelled'
      document.cancelled = parseCloudDate(cancelledAt.get(document.iddocument))?.toISOString() ?? null
      if (document.synchronization !== SYNCHRONIZATION_WAITING) return
      document.synchronization = SYNCHRONIZATION_SENT
      document.synchronization_server_time = parseCloudDate(time)
    })
}
