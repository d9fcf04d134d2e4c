/*
 * Defines the download of the 'documenttrigger' table as a step built by `createTableStep`, with
 * its log subject, busy flag and record count, and offers a thunk that runs this step by itself.
 */
import type { AppThunk } from '@/core/store'
import { countActiveDocumentTriggers } from '@/sync/countRecords'
import { type SynchronizationStep, startStep } from '@/sync/runStep'
import { createTableStep } from './createTableStep'

export function documentTriggerStep(): SynchronizationStep {
  return createTableStep({
    table: 'documenttrigger',
    subject: 'gatilho de documentos',
    busyFlag: 'synchronizingDocumentTrigger',
    countRecords: countActiveDocumentTriggers,
  })
}

export function synchronizeDocumentTrigger(full?: boolean): AppThunk<Promise<true | undefined>> {
  return startStep(documentTriggerStep(), full)
}
