/**
 * A scanner reads the next product while the last one is still being added. Its readings wait here in their order
 * and enter the sale one at a time; the operator is told of every one that does not.
 */

import type { EntrySource } from '@/core/keyboard/scanDetector'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { sendScanDiagnostic } from '@/sale/state/scanDiagnostics'
import { hideSecrets } from './isSecretText'

export interface ScanOptions {
  entrySource?: EntrySource
  /** What was typed in front of the code: the 3 of "3*789". */
  quantity?: number
  /** The operator confirmed that a scale label may enter twice. */
  allowDuplicateLabel?: boolean
  looksLikeTruncatedScan?: boolean
  /** Asks the text that the reader typed, with the signs that the prompt line drops. */
  isSecret?: () => Promise<boolean>
}

interface Reading {
  code: string
  options: ScanOptions
}

export const NOTICE_MS = 6000

/** One queue for the whole run of the application: a scanner knows nothing of sales that end. */
export const queue = {
  readings: [] as Reading[],
  draining: false,
  holdRequested: false,
  lastRead: { code: '', time: Number.NEGATIVE_INFINITY },
}

/** Takes out every reading and says so. */
export function dropReadings(reason: string): void {
  const codes = queue.readings.splice(0).map(reading => reading.code)
  // The product has to be read again, and at once.
  if (codes.includes(queue.lastRead.code)) queue.lastRead = { code: '', time: Number.NEGATIVE_INFINITY }
  tellDroppedCodes(codes, reason)
}

export function tellDroppedCodes(codes: readonly string[], reason: string): void {
  if (codes.length === 0) return
  const text = `${codes.length} leitura(s) não lançada(s) na venda (${reason}). Passe o(s) produto(s) novamente.`
  showFastMessage(text, 'warning', NOTICE_MS)
  void hideSecrets(codes).then(shown =>
    reportScan('low', `Fila de leitura descartada (${reason}). Códigos: ${shown.join(', ')}`),
  )
  sendScanDiagnostic('queue-discard', {
    reason,
    codes,
    count: codes.length,
    holdRequested: queue.holdRequested,
  })
}

/** Drops what waits; a code being added notices by itself that its sale is over. */
export function discardScanQueue(reason: string): void {
  queue.holdRequested = false
  dropReadings(reason)
}

/** True, with a notice, when the scanner sent the same code again within the window. */
export function isRepeatedScan(code: string, windowMs: number, time: number = Date.now()): boolean {
  // A clock that is set back tells nothing: the next unit would count as read twice for as long.
  if (code === queue.lastRead.code && Math.abs(time - queue.lastRead.time) <= windowMs) {
    showFastMessage('Leitura repetida do leitor ignorada. Passe o produto de novo se for outra unidade.', 'warning')
    return true
  }
  queue.lastRead = { code, time }
  return false
}

/** A code waits or is being added. */
export function isScanQueueBusy(): boolean {
  return queue.draining || queue.readings.length > 0
}

/** Tells the operator that a product did not enter because the sale ended. */
export function notifyStaleScanDiscarded(subject: string, stage: string): void {
  reportScan('low', `Leitura descartada por encerramento da venda (${stage}). ${subject}`)
  sendScanDiagnostic('queue-stale-discard', { subject, stage })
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

export function reportScan(level: 'low' | 'medium', text: string): void {
  reportError(level, 'terminal-sale-scan', text)
}
