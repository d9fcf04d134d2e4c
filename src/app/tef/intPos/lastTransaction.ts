/*
 * Keeps one record for each model that has a `recordKey`, telling how far its last charge came.
 * Each note overwrites the one before, and PayGo's record can be read back to learn whether that
 * charge was finished.
 */
import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import { isDesktopShell } from '@/helper/Function/platform'
import { INTPOS_DIALECTS, type IntPosModel } from './intPosDialects'

/** How far the last charge came: asked, approved, confirmed. */
interface LastTransaction {
  transactionId?: string
  controlCode?: string
  cardAcquirer?: string
  finished?: boolean
}

export function noteLastTransaction(model: IntPosModel, record: LastTransaction): void {
  const { recordKey } = INTPOS_DIALECTS[model]
  if (recordKey) storage.setItem(recordKey, JSON.stringify(record))
}

export function isPayGoLastTransactionFinished(): boolean {
  const record = parseJson<LastTransaction>(storage.getItem(INTPOS_DIALECTS.paygo.recordKey ?? ''))
  // Without a stored identifier, or outside the desktop shell, nothing counts as open.
  return !isDesktopShell() || !record?.transactionId || record.finished === true
}
