/**
 * A scanner reads the next product while the last one is still being added. Its readings wait here in their order
 * and enter the sale one at a time; the operator is told of every one that does not.
 */

import { type AppState, type AppThunk, hasDialogWithButtons, showFastMessage } from '@/core'
import { escapeHtml, getErrorMessage, reportError, sleep } from '@/helper/Function'
import { isPaymentStatus } from '@/sale/engine'
import { searchProductByCode } from '@/sale/item'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import type { EntrySource } from './scanDetector'
import { getScanDiagnosticState, sendScanDiagnostic } from './scanDiagnostics'

export interface ScanOptions {
  entrySource?: EntrySource
  /** The operator confirmed that a scale label may enter twice. */
  allowDuplicateLabel?: boolean
  looksLikeTruncatedScan?: boolean
}

interface Reading {
  code: string
  options: ScanOptions
}

const POLL_MS = 60
/** How long the queue waits for an answer of the operator, and for a sale that is busy. */
const PATIENCE_MS = { operador: 500, 'sistema-ocupado': 3000 }
const GIVEN_UP = {
  operador: 'a tela parou pedindo um dado ao operador',
  'sistema-ocupado': 'a inclusão anterior demorou demais',
}
const NOTICE_MS = 6000

/** One queue for the whole run of the application: a scanner knows nothing of sales that end. */
const queue = {
  readings: [] as Reading[],
  draining: false,
  holdRequested: false,
  /** Grows with every new sale. */
  generation: 0,
  /** The generation of the code that is being added. */
  activeGeneration: null as number | null,
  lastRead: { code: '', time: Number.NEGATIVE_INFINITY },
}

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
      scanGeneration: queue.generation,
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

function drainQueue(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    while (await waitForSale(getState)) {
      const reading = queue.readings.shift()
      if (!reading) return
      sendScanDiagnostic('queue-dequeue', {
        code: reading.code,
        remaining: queue.readings.length,
        scanGeneration: queue.generation,
        ...getScanDiagnosticState(getState()),
      })
      queue.holdRequested = false
      queue.activeGeneration = queue.generation
      try {
        await dispatch(searchProductByCode(reading.code, reading.options))
      } catch (error) {
        showFastMessage(
          `Não foi possível lançar a leitura ${escapeHtml(reading.code)}. Passe o produto novamente.`,
          'error',
          NOTICE_MS,
        )
        reportScan('medium', `Falha ao processar a leitura "${reading.code}": ${getErrorMessage(error)}`)
      } finally {
        sendScanDiagnostic('queue-drain-step-end', {
          code: reading.code,
          holdRequested: queue.holdRequested,
          remaining: queue.readings.length,
        })
        queue.activeGeneration = null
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
      dropReadings(isPaying ? 'a venda foi para o pagamento' : GIVEN_UP[reason])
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

/** Takes out every reading and says so. */
function dropReadings(reason: string): void {
  const codes = queue.readings.splice(0).map(reading => reading.code)
  if (codes.length === 0) return
  showFastMessage(
    `${codes.length} leitura(s) não lançada(s) na venda (${reason}). Passe o(s) produto(s) novamente.`,
    'warning',
    NOTICE_MS,
  )
  reportScan('low', `Fila de leitura descartada (${reason}). Códigos: ${codes.join(', ')}`)
  sendScanDiagnostic('queue-discard', {
    reason,
    codes,
    count: codes.length,
    scanGeneration: queue.generation,
    holdRequested: queue.holdRequested,
  })
}

/** Begins a new generation and drops what waits; a code being added notices that its sale is over. */
export function discardScanQueue(reason: string): void {
  queue.generation += 1
  queue.holdRequested = false
  dropReadings(reason)
}

/** True, with a notice, when the scanner sent the same code again within the window. */
export function isRepeatedScan(code: string, windowMs: number, time: number = Date.now()): boolean {
  if (code === queue.lastRead.code && time - queue.lastRead.time <= windowMs) {
    showFastMessage('Leitura repetida do leitor ignorada. Passe o produto de novo se for outra unidade.', 'warning')
    return true
  }
  queue.lastRead = { code, time }
  return false
}

/** A code waits or is being added. */
export function isScanQueueBusy(): boolean {
  return queue.draining || queue.readings.length > 0 || queue.activeGeneration !== null
}

/** The generation of the queued code that is being added, or null. */
export function getActiveScanGeneration(): number | null {
  return queue.activeGeneration
}

/** Whether the sale for which a code was read has ended. */
export function isStaleScanGeneration(generation: number | null | undefined): boolean {
  return generation !== null && generation !== undefined && generation !== queue.generation
}

export function isActiveScanStale(): boolean {
  return isStaleScanGeneration(queue.activeGeneration)
}

/** Tells the operator that a read did not enter because the sale ended. */
export function notifyStaleScanDiscarded(subject: string, stage: string): void {
  reportScan('low', `Leitura descartada por encerramento da venda (${stage}). ${subject}`)
  sendScanDiagnostic('queue-stale-discard', { subject, stage, scanGeneration: queue.generation })
  showFastMessage(
    `${escapeHtml(subject)} não foi lançado: a venda foi encerrada. Passe o produto novamente.`,
    'warning',
    NOTICE_MS,
  )
}

/** A screen waits for the operator: the queue stops after the current code. */
export function requestScanHold(): void {
  queue.holdRequested = true
}

function reportScan(level: 'low' | 'medium', text: string): void {
  reportError(level, 'terminal-sale-scan', text)
}
