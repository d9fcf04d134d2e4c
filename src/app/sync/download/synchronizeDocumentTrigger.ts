import type { AppThunk } from '@/core'
import { countActiveDocumentTriggers } from '../countRecords'
import { type SynchronizationStep, startStep } from '../runStep'
import { createTableStep } from './createTableStep'

export function documentTriggerStep(): SynchronizationStep {
  return createTableStep({
    table: 'documenttrigger',
    subject: 'gatilho de documentos',
    busyFlag: 'synchronizingDocumentTrigger',
    countRecords: countActiveDocumentTriggers,
  })
}

export function synchronizeDocumentTrigger(full?: boolean, done?: () => void): AppThunk<Promise<true | undefined>> {
  return startStep(documentTriggerStep(), full, done)
}
