import { type ReportLevel, reportError } from '@/helper/Function/report/reportError'

const reported = new Set<string>()

/** A faulty promotion meets every sale of the day; the store hears of it once while the terminal runs. */
export function reportOnce(fault: string, level: ReportLevel, text: string): void {
  if (reported.has(fault)) return
  reported.add(fault)
  reportError(level, 'promotion', text)
}
