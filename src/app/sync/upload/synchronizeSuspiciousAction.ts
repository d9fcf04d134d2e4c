import type { AppThunk } from '@/core'

/** How a run of a background sender ended. */
export type SendOutcome = 'sent' | 'empty' | 'more' | 'busy' | 'error'

export function synchronizeSuspiciousAction(
  full: boolean,
  done: (() => void) | undefined,
  options: { fast: true },
): AppThunk<Promise<SendOutcome>>
export function synchronizeSuspiciousAction(full?: boolean, done?: () => void): AppThunk<Promise<true | undefined>>
export function synchronizeSuspiciousAction(): AppThunk<Promise<SendOutcome | true | undefined>> {
  throw new Error('synchronizeSuspiciousAction: not built yet')
}
