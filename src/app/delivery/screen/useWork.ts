/*
 * Keeps one busy flag for each component that calls the hook: run raises it, awaits the work,
 * hands a rejection to showOrderFailure and then lowers it, so its own promise resolves even after
 * a failure.
 */
import { useState } from 'react'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { getErrorMessage } from '@/helper/Function/errors'
import { escapeHtml } from '@/helper/Function/text'

export function showOrderFailure(error: unknown): void {
  showFastMessage(escapeHtml(getErrorMessage(error)), 'danger', 8000)
}

/** Work that buttons wait for; when it fails, the operator reads why. */
export function useWork(): [isBusy: boolean, run: (work: () => Promise<unknown>) => Promise<void>] {
  const [isBusy, setBusy] = useState(false)
  const run = async (work: () => Promise<unknown>) => {
    setBusy(true)
    await work().catch(showOrderFailure)
    setBusy(false)
  }
  return [isBusy, run]
}
