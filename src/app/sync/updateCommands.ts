import type { AppDispatch, AppState } from '@/core/store'
import { isValidDocumentNumber, isValidDocumentSeries } from '@/fiscal/rules/saleKey'
import { db } from '@/helper/Database/database'
import { deleteUnnumberedDocuments } from '@/helper/Database/deleteUnnumberedDocuments'
import { normalizeProductCode } from '@/helper/Database/normalizeProductCode'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { type DocumentRecord, SYNCHRONIZATION_SENT, SYNCHRONIZATION_WAITING } from '@/type/database'

/** One change of stored data or settings that a newer version of the program brought. */
export type UpdateCommand = (dispatch: AppDispatch, getState: () => AppState) => Promise<void>

/**
 * The keys are the year and a sequence. The boot runs those above `system.lastUpdateCommand`, in order, each once in
 * the life of a terminal; a released key never changes its meaning.
 */
export const UPDATE_COMMANDS: Readonly<Record<number, UpdateCommand>> = {
  20240002: noChange,
  20240003: noChange,
  20250001: dispatch => dispatch(saveSettings({ general: { validadeCustomerCpfCnpj: true } })),
  20250002: () => queueFiscalData(document => document.synchronization !== SYNCHRONIZATION_SENT),
  20250003: () => queueFiscalData(() => true),
  20250004: () => deleteUnnumberedDocuments(SYNCHRONIZATION_WAITING, SYNCHRONIZATION_SENT),
  20250005: noChange,
  20260001: noChange,
  20260002: deleteProductsOfInactiveCategories,
  20260003: normalizeProductCodes,
  20260004: fillTaxReformDefaults,
  20260005: turnCreationTextsIntoDates,
  20260006: noChange,
  20260007: noChange,
  20260008: promoteHeldDocuments,
  20260009: dispatch => dispatch(saveSettings({ synchronization: { blockSyncWhenOperating: true } })),
  20260010: takeFiscalSeriesFromTerminalNumber,
  20260011: replaceTransmit55WhenCpf,
}

/** Keys whose change is no longer needed on any terminal; they stay taken. */
async function noChange(): Promise<void> {}

async function queueFiscalData(isWanted: (document: DocumentRecord) => boolean): Promise<void> {
  await db.document
    .where('contingency')
    .equals(1)
    .filter(document => document.synchronization_fiscal_pending !== 2 && isWanted(document))
    .modify({ synchronization_fiscal_pending: 1 })
}

const MODELS_WITHOUT_INACTIVE_CATEGORIES = ['SALEMODEL_SELFCHECKOUT', 'SALEMODEL_PRESALECOLLECTOR', 'SALEMODEL_CATALOG']

async function deleteProductsOfInactiveCategories(_dispatch: AppDispatch, getState: () => AppState): Promise<void> {
  if (!MODELS_WITHOUT_INACTIVE_CATEGORIES.includes(getState().HelperSettings.general.saleModel)) return
  const inactive = await db.category.where('active').equals(0).primaryKeys()
  await db.product.where('idcategory').anyOf(inactive).delete()
}

async function normalizeProductCodes(): Promise<void> {
  await db.transaction('rw', db.productcode, () =>
    db.productcode.toCollection().modify(productCode => {
      productCode.normalizedcode = normalizeProductCode(productCode.code)
    }),
  )
}

async function fillTaxReformDefaults(): Promise<void> {
  await db.product
    .filter(product => !product.cclasstrib)
    .modify({
      ibs_cst: '000',
      ibs_est_aliquota: 0.1,
      ibs_est_reduction: 0,
      ibs_mun_aliquota: 0,
      ibs_mun_reduction: 0,
      cbs_cst: '000',
      cbs_aliquota: 0.9,
      cbs_reduction: 0,
      cclasstrib: '000001',
    })
}

async function turnCreationTextsIntoDates(): Promise<void> {
  await db.document
    .where('created')
    .startsWith('20')
    .modify(document => {
      document.created = new Date(document.created)
    })
}

/** A terminal that comes from before the fiscal settings gets a series that no other terminal of the store uses. */
async function takeFiscalSeriesFromTerminalNumber(dispatch: AppDispatch, getState: () => AppState): Promise<void> {
  const settings = getState().HelperSettings
  const terminalNumber = Number.parseInt(String(settings.general.terminalNumber), 10)
  const defaultSeries = (terminalNumber + 100) % 1000
  if (!isValidDocumentSeries(defaultSeries)) return

  const { documentSeries55, nextDocumentNumber55, documentSeries65, nextDocumentNumber65 } = settings.fiscal
  const nfe = completeNumbering(documentSeries55, nextDocumentNumber55, settings.nfe, defaultSeries)
  const nfce = completeNumbering(documentSeries65, nextDocumentNumber65, settings.nfce, defaultSeries)
  const fiscal = {
    ...(nfe.series !== undefined && { documentSeries55: nfe.series }),
    ...(nfe.nextNumber !== undefined && { nextDocumentNumber55: nfe.nextNumber }),
    ...(nfce.series !== undefined && { documentSeries65: nfce.series }),
    ...(nfce.nextNumber !== undefined && { nextDocumentNumber65: nfce.nextNumber }),
  }
  if (Object.keys(fiscal).length > 0) await dispatch(saveSettings({ fiscal }))
}

interface OlderNumbering {
  invoiceSeries?: unknown
  nextInvoiceNumber?: unknown
}

/** What is missing of a model's series and next number; the numbering of older versions goes on where it stopped. */
function completeNumbering(
  series: unknown,
  nextNumber: unknown,
  older: OlderNumbering | null | undefined,
  defaultSeries: number,
): { series?: number; nextNumber?: number } {
  const hasOlder = isValidDocumentSeries(older?.invoiceSeries) && isValidDocumentNumber(older?.nextInvoiceNumber)
  const olderSeries = Number(older?.invoiceSeries)
  const olderNumber = Number(older?.nextInvoiceNumber)

  if (!isValidDocumentSeries(series)) {
    if (hasOlder) return { series: olderSeries, nextNumber: olderNumber }
    return { series: defaultSeries, ...(!nextNumber && { nextNumber: 1 }) }
  }
  if (nextNumber) return {}
  return { nextNumber: hasOlder && olderSeries === Number(series) ? olderNumber : 1 }
}

async function replaceTransmit55WhenCpf(dispatch: AppDispatch, getState: () => AppState): Promise<void> {
  if (getState().HelperSettings.fiscal.transmit55WhenCpf !== true) return
  await dispatch(saveSettings({ fiscal: { nfeForCpfMode: 'always', transmit55WhenCpf: false } }))
}

/** Every start loads this file, and next to none has a command to run. */
async function promoteHeldDocuments(): Promise<void> {
  const { promoteContingencyDocuments } = await import('@/sync/upload/contingencyDocuments')
  await promoteContingencyDocuments()
}
