import { showFastMessage } from '@/core/notice/showFastMessage'
import { hasDialogWithButtons } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { sleep } from '@/helper/Function/sleep'
import { escapeHtml } from '@/helper/Function/text'
import { isPaymentStatus } from '@/sale/state/salePredicates'
import { getScanDiagnosticState, sendScanDiagnostic } from '@/sale/state/scanDiagnostics'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { hideSecrets } from './isSecretText'
import type { ScanOptions } from './scanQueue'
import { dropReadings, NOTICE_MS, queue, reportScan, tellDroppedCodes } from './scanQueue'
// biome-ignore lint/suspicious/noImportCycles: a label that may enter twice joins the queue again
import { searchProductByCode } from './searchProductByCode'

const POLL_MS = 60
/** How long the queue waits for an answer of the operator, and for a sale that is busy. */
const PATIENCE_MS = { operador: 500, 'sistema-ocupado': 3000 }
const GIVEN_UP = {
  operador: 'a tela parou pedindo um dado ao operador',
  'sistema-ocupado': 'a inclusão anterior demorou demais',
}
const GONE_TO_PAYMENT = 'a venda foi para o pagamento'

/** Adds the code's product to the sale as soon as the sale can take it, in the order of the calls. */
export function enqueueScan(code: string, options: ScanOptions = {}): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale, HelperScreenSaver } = getState()
    if (SceneSale.bleedGate || HelperScreenSaver.active) return

    queue.readings.push({ code, options })
    sendScanDiagnostic('queue-enqueue', {
      code,
      options,
      queueLength: queue.readings.length,
      draining: queue.draining,
    })
    if (queue.draining) return

    queue.draining = true
    try {
      // A code may come in between the last look at the queue and its end.
      while (queue.readings.length > 0) await dispatch(drainQueue())
    } finally {
      queue.draining = false
    }
  }
}

/** A code that was read over a question does not wait for its answer: the operator hears at once that it is not in the sale. */
export function refuseScan(code: string): AppThunk {
  return (_dispatch, getState) => {
    const { saleStatus, lastSaleStatus } = getState().SceneSale
    tellDroppedCodes([code], isPaymentStatus(saleStatus, lastSaleStatus) ? GONE_TO_PAYMENT : GIVEN_UP.operador)
  }
}

function drainQueue(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // A free sale takes the code at once: a touch right behind it must not overtake it.
    const isFree = () => !isWaitingForOperator(getState()) && !getState().SceneSale.loading
    while (isFree() || (await waitForSale(getState))) {
      const reading = queue.readings.shift()
      if (!reading) return
      sendScanDiagnostic('queue-dequeue', {
        code: reading.code,
        remaining: queue.readings.length,
        ...getScanDiagnosticState(getState()),
      })
      queue.holdRequested = false
      try {
        await dispatch(searchProductByCode(reading.code, reading.options))
      } catch (error) {
        showFastMessage(
          `Não foi possível lançar a leitura ${escapeHtml(reading.code)}. Passe o produto novamente.`,
          'error',
          NOTICE_MS,
        )
        const [shown] = await hideSecrets([reading.code]).catch(() => ['(oculto)'])
        reportScan('medium', `Falha ao processar a leitura "${shown}": ${getErrorMessage(error)}`)
      } finally {
        sendScanDiagnostic('queue-drain-step-end', {
          code: reading.code,
          holdRequested: queue.holdRequested,
          remaining: queue.readings.length,
        })
      }
      if (queue.holdRequested) {
        dropReadings('a tela abriu uma janela que depende do operador')
        queue.holdRequested = false
        return
      }
    }
  }
}

/** True when the sale can take the next code. When it will not, the readings are given up. */
async function waitForSale(getState: () => AppState): Promise<boolean> {
  const waited = { operador: 0, 'sistema-ocupado': 0 }
  let lastReason = ''
  while (queue.readings.length > 0) {
    const state = getState()
    const { saleStatus, lastSaleStatus, loading } = state.SceneSale
    const needsOperator = isWaitingForOperator(state)
    if (!needsOperator && !loading) return true

    const reason = needsOperator ? 'operador' : 'sistema-ocupado'
    // The patience with a busy sale is one for the whole wait, that with the operator begins anew.
    if (!needsOperator) waited.operador = 0
    const isPaying = isPaymentStatus(saleStatus, lastSaleStatus)
    if (!isPaying && reason !== lastReason) {
      lastReason = reason
      sendScanDiagnostic('queue-wait', { reason, pending: queue.readings.length, ...getScanDiagnosticState(state) })
    }
    if (isPaying || waited[reason] >= PATIENCE_MS[reason]) {
      dropReadings(isPaying ? GONE_TO_PAYMENT : GIVEN_UP[reason])
      return false
    }
    waited[reason] += POLL_MS
    await sleep(POLL_MS)
  }
  return false
}

function isWaitingForOperator(state: AppState): boolean {
  return (
    state.SceneSale.saleStatus !== STATUS_WAITING_PRODUCT ||
    hasDialogWithButtons(state) ||
    state.HelperAskPermission.visible ||
    state.HelperValueGetter.visible
  )
}
