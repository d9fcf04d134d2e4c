/*
 * Brings the product catalogue up to date as one step: five tables in a fixed order, then the
 * pizza catalogue, then the deletions. Markers are reset first where a full load, an empty product
 * table or a backfill calls for it. Each table then saves its own marker when it is done. A
 * progress record is shared along the way and feeds the reports: one for a large load that
 * succeeded, and one for a failure, which is thrown on to the step runner.
 */
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { oncePer } from '@/helper/Function/oncePer'
import { reportError } from '@/helper/Function/report/reportError'
import { changeSettings } from '@/helper/Function/settings/saveSettings'
import { resetSynchronizationMarkers } from '@/helper/Function/settings/synchronizationMarkers'
import { synchronizePizzaCatalog } from '@/order/portal/synchronizePizzaCatalog'
import { isNetworkFailure } from '@/sync/client/PortalClient'
import { countProducts } from '@/sync/countRecords'
import { logLines, type SynchronizationStep, startStep } from '@/sync/runStep'
import { backfillOnce } from './backfill'
import { type DownloadStatistics, downloadTable, noStatistics } from './downloadTable'
import { synchronizeDeleted } from './synchronizeDeleted'
import { type DownloadedTable, TABLE_TRANSFERS } from './tables'

/**
 * 'product' must come before 'productcode': in a full load the codes take over the marker that the
 * products have just saved.
 */
const CATALOG_TABLES: readonly DownloadedTable[] = [
  'category',
  'product',
  'productcode',
  'pricelist',
  'pricelistproduct',
]
const LARGE_LOAD = 5_000
/**
 * Half an hour.
 */
const FAILURE_REPORT_INTERVAL_MS = 1_800_000

export function productStep(): SynchronizationStep {
  return {
    busyFlag: 'synchronizingProduct',
    log: logLines('produtos'),
    work: downloadCatalog,
    countRecords: countProducts,
  }
}

export function synchronizeProduct(full?: boolean): AppThunk<Promise<true | undefined>> {
  return startStep(productStep(), full)
}

/** How far the catalogue came, for the reports. */
interface CatalogProgress {
  startedAt: number
  /**
   * 'início' stands until the first table begins, so a failure while markers are reset is reported
   * under that name.
   */
  table: DownloadedTable | 'início'
  /** Of the finished downloads. */
  records: number
  resumed: boolean
}

function downloadCatalog(full: boolean): AppThunk<Promise<void>> {
  return async dispatch => {
    const progress: CatalogProgress = { startedAt: Date.now(), table: 'início', records: 0, resumed: false }
    try {
      await dispatch(resetCatalogMarkers(full))
      for (const table of CATALOG_TABLES) {
        // Set before the download, so that a failure is reported with the table it happened in.
        progress.table = table
        // Fresh for each table and filled in by `downloadTable`. It is added to the progress only
        // afterwards, so a table that fails adds nothing.
        const stats = noStatistics()
        await dispatch(downloadCatalogTable(table, full, stats))
        progress.records += stats.count
        progress.resumed ||= stats.resumed
      }
      await synchronizePizzaCatalog(full)
      const deletedSynchronizedAt = await synchronizeDeleted(full)
      // Without a time from the deletions, the old marker stays.
      if (deletedSynchronizedAt) dispatch(changeSettings({ synchronization: { deletedSynchronizedAt } }))
      if (progress.records >= LARGE_LOAD) reportLargeLoad(progress)
    } catch (error) {
      reportCatalogFailure(error, progress)
      // Reporting doesn't settle the failure: the step must still end as failed for its caller.
      throw error
    }
  }
}

/** Each marker is saved as soon as its table is done, so that a failure later on costs no second download. */
function downloadCatalogTable(
  table: DownloadedTable,
  full: boolean,
  stats: DownloadStatistics,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const startedAt = await downloadTable(table, full, stats)
    // Read after the download, not before: by the time of 'productcode' it holds what the
    // 'product' round has just saved.
    const { productSynchronizedAt } = getState().HelperSettings.synchronization
    // A complete download asks for the codes of the products that are here. One created meanwhile comes next time, with its codes.
    const synchronizedAt = full && table === 'productcode' ? productSynchronizedAt : startedAt
    const { markerKey } = TABLE_TRANSFERS[table]
    // 'pricelist' has no marker, being fetched whole each time, so nothing is saved for it.
    if (markerKey) dispatch(changeSettings({ synchronization: { [markerKey]: synchronizedAt } }))
  }
}

function resetCatalogMarkers(full: boolean): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { synchronization, pizza } = getState().HelperSettings
    // With a marker but no products, an incremental run would bring only later changes and the
    // catalogue would stay nearly empty. All markers are reset, not just those of the products.
    if (!full && synchronization.productSynchronizedAt && (await db.product.count()) === 0) {
      reportError(
        'medium',
        'terminal-database',
        'Catálogo local vazio com marcador de sincronização preenchido: marcadores zerados e recarga completa agendada.',
      )
      dispatch(changeSettings({ synchronization: resetSynchronizationMarkers() }))
    }
    // A full load of the catalogue resets only the markers listed here; those of users, promotions
    // and other tables stay.
    if (full) {
      const markers = resetSynchronizationMarkers([
        'categorySynchronizedAt',
        'productSynchronizedAt',
        'productCodeSynchronizedAt',
        'priceListProductSynchronizedAt',
        'deletedSynchronizedAt',
      ])
      dispatch(changeSettings({ synchronization: markers }))
    }
    // The backfills come after the resets and before the first download. Each names the marker of
    // the table it concerns: the codes for the first, the products for the others.
    await dispatch(backfillOnce(['dun14BackfillDone'], 'productCodeSynchronizedAt'))
    await dispatch(
      backfillOnce(['comboPriceAdjustmentBackfillDone', 'serviceSaleBackfillDone'], 'productSynchronizedAt'),
    )
    // While pizza is switched off its backfill isn't called, so it is still to come when pizza
    // gets enabled.
    if (pizza.enabled) await dispatch(backfillOnce(['pizzaSaleBackfillDone'], 'productSynchronizedAt'))
  }
}

const secondsSince = (start: number) => Math.round((Date.now() - start) / 1000)

function reportLargeLoad({ records, startedAt, resumed }: CatalogProgress): void {
  const suffix = resumed ? ' (retomada de rodada interrompida)' : ''
  reportError(
    'low',
    'terminal-synchronize',
    `Carga de produtos concluída: ${records} registros em ${secondsSince(startedAt)} s${suffix}.`,
  )
}

/**
 * Lives as long as the module, so the interval spans runs: a terminal that fails every minute
 * reports about once in half an hour.
 */
const isFailureReportDue = oncePer(FAILURE_REPORT_INTERVAL_MS)

function reportCatalogFailure(error: unknown, { table, records, startedAt }: CatalogProgress): void {
  if (!isFailureReportDue()) return
  // Something thrown that is no Error, or an Error with an empty name, is reported as 'Error'.
  const name = (error instanceof Error && error.name) || 'Error'
  reportError(
    isNetworkFailure(error) ? 'low' : 'medium',
    'terminal-synchronize-product',
    `Falha na sincronização de produtos na etapa '${table}' depois de ${records} registros em ${secondsSince(startedAt)} s: ${name} ${getErrorMessage(error)}`,
  )
}
