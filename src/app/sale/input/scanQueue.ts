import type { AppThunk } from '@/core'
import type { EntrySource } from './scanDetector'

export interface ScanOptions {
  entrySource?: EntrySource
  /** The operator confirmed that a scale label may enter twice. */
  allowDuplicateLabel?: boolean
  looksLikeTruncatedScan?: boolean
}

/** Adds the code's product to the sale as soon as the sale can take it, in the order of the calls. */
export function enqueueScan(_code: string, _options: ScanOptions = {}): AppThunk<Promise<void>> {
  throw new Error('enqueueScan is not built yet')
}

/** True, with a notice, when the scanner sent the same code again within the window. */
export function isRepeatedScan(_code: string, _windowMs: number, _time?: number): boolean {
  throw new Error('isRepeatedScan is not built yet')
}

/** Begins a new generation and drops what waits; a code being added notices that its sale is over. */
export function discardScanQueue(_reason: string): void {
  throw new Error('discardScanQueue is not built yet')
}

/** A code waits or is being added. */
export function isScanQueueBusy(): boolean {
  throw new Error('isScanQueueBusy is not built yet')
}

/** The generation of the queued code that is being added, or null. */
export function getActiveScanGeneration(): number | null {
  throw new Error('getActiveScanGeneration is not built yet')
}

/** Whether the sale for which a code was read has ended. */
export function isStaleScanGeneration(_generation: number | null | undefined): boolean {
  throw new Error('isStaleScanGeneration is not built yet')
}

export function isActiveScanStale(): boolean {
  return isStaleScanGeneration(getActiveScanGeneration())
}

/** Tells the operator that a read did not enter because the sale ended. */
export function notifyStaleScanDiscarded(_subject: string, _stage: string): void {
  throw new Error('notifyStaleScanDiscarded is not built yet')
}

/** A screen waits for the operator: the queue stops after the current code. */
export function requestScanHold(): void {
  throw new Error('requestScanHold is not built yet')
}
