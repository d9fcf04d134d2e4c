import type { AppState } from '@/core/store'

const SILENT_LIMIT_MS = 2_000

/**
 * How long a customer waits for an answer that the terminal can do without. An outage lasts for many of them: where the
 * Portal has not answered lately it gets less time.
 */
export const whileCustomerWaits = (
  { HelperDiagnostic }: Pick<AppState, 'HelperDiagnostic'>,
  timeout: number,
): { timeout: number } => ({ timeout: HelperDiagnostic.statusServer ? timeout : SILENT_LIMIT_MS })
