import type { AppThunk } from '@/core'
import type { HelperSettings } from '@/type/HelperSettings'
import type { CancellationRequest } from '@/type/SceneSale'
import type { CancelTarget } from '@/type/sale'

export interface CancelReason {
  code: string
  label: string
  /** Free text of the reason "other". */
  description?: string
}

export function isCancelReasonRequired(_settings: HelperSettings, _target: CancelTarget): boolean {
  throw new Error('isCancelReasonRequired is not filled in yet')
}

/** Cancels at once, or asks for the reason first. */
export function requestCancellation(_request: CancellationRequest): AppThunk<Promise<void>> {
  throw new Error('requestCancellation is not filled in yet')
}

export function openCancellationReason(_request: CancellationRequest): AppThunk<Promise<void>> {
  throw new Error('openCancellationReason is not filled in yet')
}

export function confirmCancellationReason(): AppThunk<Promise<void>> {
  throw new Error('confirmCancellationReason is not filled in yet')
}

export function abandonCancellationReason(): AppThunk<Promise<void>> {
  throw new Error('abandonCancellationReason is not filled in yet')
}

export function performCancellation(
  _request: CancellationRequest,
  _reason: CancelReason | null,
): AppThunk<Promise<void>> {
  throw new Error('performCancellation is not filled in yet')
}
