import { unbuilt } from '../unbuilt'

export type ReportLevel = 'low' | 'medium' | 'high'

export interface ReportDetails {
  stacktrace?: string
  sourcefile?: string | null
  sourceline?: number | null
}

/** Tells the Portal of a technical failure, in the background. Never fails its caller; an unsent report is lost. */
export function reportError(_level: ReportLevel, _category: string, _text: string, _details: ReportDetails = {}): void {
  unbuilt('reportError')
}

/** Reports a failure that was caught: "low" when it is an expected one from outside, such as a dead network. */
export function reportCaughtError(_level: ReportLevel, _category: string, _text: string, _error: unknown): void {
  unbuilt('reportCaughtError')
}
