/*
 * Builds a synchronization step from the description of a table. Its work runs in a fixed order:
 * reset the marker for a full download, run the optional preparation, download, save the new
 * marker, run the optional follow-up.
 */
import type { AppThunk } from '@/core/store'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { resetSynchronizationMarkers } from '@/helper/Function/settings/synchronizationMarkers'
import { logLines, type SynchronizationStep } from '@/sync/runStep'
import { downloadTable } from './downloadTable'
import { type DownloadedTable, TABLE_TRANSFERS } from './tables'

interface TableStep extends Pick<SynchronizationStep, 'busyFlag' | 'countRecords'> {
  table: DownloadedTable
  subject: string
  before?: () => AppThunk<Promise<void>>
  after?: () => Promise<void>
}

/** A step that keeps one table current. */
export function createTableStep(description: TableStep): SynchronizationStep {
  const { table, subject, busyFlag, countRecords, before, after } = description
  const { markerKey } = TABLE_TRANSFERS[table]
  const work =
    (full: boolean): AppThunk<Promise<void>> =>
    async dispatch => {
      // Reset before the download, so that a full one that fails leaves no old marker behind.
      if (full && markerKey) await dispatch(saveSettings({ synchronization: resetSynchronizationMarkers([markerKey]) }))
      if (before) await dispatch(before())
      const synchronizedAt = await downloadTable(table, full)
      // Reached only when downloadTable has succeeded; a failure in after() comes too late to hold
      // this marker back.
      if (markerKey) await dispatch(saveSettings({ synchronization: { [markerKey]: synchronizedAt } }))
      await after?.()
    }
  return { busyFlag, countRecords, log: logLines(subject), work }
}
