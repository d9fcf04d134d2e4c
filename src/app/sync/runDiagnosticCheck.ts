import { showFastMessage } from '@/core/notice/showFastMessage'
import { HelperDiagnostic } from '@/core/slices/HelperDiagnostic'
import type { AppThunk } from '@/core/store'
import { estimateStorage, getFreeDiskBytes } from '@/helper/Database/storageSpace'
import {
  getClockDriftSeverity,
  getClockOffsetSeconds,
  isClockCorrectionActive,
  shouldShowClockWarning,
} from '@/helper/Function/clock/trustedNow'
import { checkServerStatus } from '@/helper/Function/lookup/portalLookups'
import { oncePer } from '@/helper/Function/oncePer'
import { getAppVersion } from '@/helper/Function/platform'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { checkPayGoActivity } from '@/tef/checkPayGoActivity'
import { SALEMODEL_PRICECHECKER, SALEMODEL_SELFCHECKOUT, SALEMODEL_SELFSERVICESCALE, type SaleModel } from '@/type/sale'
import { describeClockOffset } from './describeClockOffset'

const DIAGNOSTIC_INTERVAL_MS = 120_000
const CLOCK_NOTICE_MS = 10_000

/** A customer stands there, who can't set the clock. */
const GUEST_MODELS: readonly SaleModel[] = [SALEMODEL_PRICECHECKER, SALEMODEL_SELFCHECKOUT, SALEMODEL_SELFSERVICESCALE]

const isDiagnosticDue = oncePer(DIAGNOSTIC_INTERVAL_MS)

/** Looks at the connection, the Portal, the clock and the TEF client, and now and then tells the Portal. */
export function runDiagnosticCheck(): AppThunk {
  return (dispatch, getState) => {
    dispatch(HelperDiagnostic.updateReducer({ statusInternet: navigator.onLine }))
    checkPayGoActivity()
      .then(() => true)
      .catch(() => false)
      .then(statusTef => dispatch(HelperDiagnostic.updateReducer({ statusTef })))
    checkServerStatus(getState())
      .catch(() => false)
      .then(statusServer => dispatch(HelperDiagnostic.updateReducer({ statusServer })))
    dispatch(checkClock())
    if (isDiagnosticDue()) void dispatch(sendDiagnostic())
  }
}

function checkClock(): AppThunk {
  return (dispatch, getState) => {
    const severity = getClockDriftSeverity()
    const clockOffsetSeconds = getClockOffsetSeconds()
    dispatch(HelperDiagnostic.updateReducer({ statusClock: severity === 0, clockOffsetSeconds }))

    const isForGuests = GUEST_MODELS.includes(getState().HelperSettings.general.saleModel)
    if (severity === 0 || clockOffsetSeconds === null || isForGuests || !shouldShowClockWarning()) return
    showFastMessage(
      `Relógio deste equipamento está ${describeClockOffset(clockOffsetSeconds)}. Peça para acertar a data e a hora.`,
      'warning',
      CLOCK_NOTICE_MS,
    )
  }
}

/** The terminal's state of health for the back office. */
function sendDiagnostic(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { HelperSettings: settings, HelperDiagnostic: health } = getState()
    if (!settings.server.contractId) return
    const clockOffset = getClockOffsetSeconds()
    const diagnostic = {
      time: new Date().toISOString(),
      version: await getAppVersion(),
      ...(clockOffset !== null && {
        clockoffsetlocal: clockOffset,
        clockcorrection: isClockCorrectionActive() ? 1 : 0,
      }),
      ...(settings.synchronization.productSynchronizedAt && {
        productsynchronizedat: settings.synchronization.productSynchronizedAt,
      }),
      ...(settings.tef.active && { tef: { active: health.statusTef ? 1 : 0 } }),
      storage: await measureStorage(),
    }
    try {
      requireAnswer(await server.post('/device/diagnostic', { diagnostic }))
      dispatch(HelperDiagnostic.updateReducer({ statusServer: true }))
    } catch (error) {
      console.warn('O diagnóstico não foi enviado.', error)
      dispatch(HelperDiagnostic.updateReducer({ statusServer: false }))
    }
  }
}

async function measureStorage(): Promise<object | undefined> {
  try {
    const persisted = (await navigator.storage?.persisted?.()) ?? null
    return { persisted, ...(await estimateStorage()), freeDiskBytes: await getFreeDiskBytes() }
  } catch (error) {
    console.warn('O armazenamento não pôde ser medido.', error)
    return undefined
  }
}
