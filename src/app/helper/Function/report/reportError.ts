import { getErrorMessage } from '@/helper/Function/errors'
import { hideSecrets } from '@/helper/Function/settings/hideSecrets'
import { requireAnswer } from '@/sync/client/requireAnswer'
import { postReport } from './postReport'

export type ReportLevel = 'low' | 'medium' | 'high'

export interface ReportDetails {
  stacktrace?: string
  sourcefile?: string | null
  sourceline?: number | null
}

/** Tells the Portal of a technical failure, in the background: an unsent report is lost. Never fails its caller. */
export function reportError(level: ReportLevel, category: string, text: string, details: ReportDetails = {}): void {
  const errortext = hideSecrets(text)
  const stacktrace = details.stacktrace && hideSecrets(details.stacktrace)
  console.warn('Efetuando envio do erro para o Portal', level, category, errortext)
  sendReport({ technicallevel: level, errortype: category, errortext, ...details, ...(stacktrace && { stacktrace }) })
}

async function sendReport(report: Record<string, unknown>): Promise<void> {
  try {
    const answer = await postReport(report)
    if (answer !== true) requireAnswer(answer)
  } catch (error) {
    console.error(`Erro ao enviar log para o Portal (${report.errortype}):`, error)
  }
}

/** Reports a failure that was caught: "low" when it is an expected one from outside, such as a dead network. */
export function reportCaughtError(level: ReportLevel, category: string, text: string, error: unknown): void {
  reportError(isExpectedFailure(error) ? 'low' : level, category, text)
}

const EXPECTED_CODES = ['ECONNABORTED', 'ERR_CANCELED', 'ERR_NETWORK']
const EXPECTED_MESSAGE =
  /network error|request aborted|timeout exceeded|timeout of \d+ ?ms exceeded|^(aborted|canceled)$/i

/** The network, a refusal by the Portal, or what the operator typed: nothing that a developer could mend. */
function isExpectedFailure(error: unknown): boolean {
  const { code, cause } = (error ?? {}) as { code?: string; cause?: unknown }
  return (
    (typeof code === 'string' && EXPECTED_CODES.includes(code)) ||
    EXPECTED_MESSAGE.test(getErrorMessage(error)) ||
    (typeof cause === 'string' && (cause.startsWith('http-') || cause === 'validation'))
  )
}
