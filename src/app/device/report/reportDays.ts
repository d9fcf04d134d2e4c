/** The days of the reports are those of Brasília, whatever the computer's time zone. Dates are YYYY-MM-DD. */

import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'

const DAY_MS = 24 * 60 * 60_000
const UTC_OFFSET_MINUTES = -180

const startOf = (date: string) => new Date(`${date}T00:00:00-03:00`)

export function getReportToday(): string {
  return dateLibrary(trustedNow()).utcOffset(UTC_OFFSET_MINUTES).format('YYYY-MM-DD')
}

/** From the first day's midnight up to the midnight after the last. */
export function getPeriodOfDays(first: string, last = first): { start: Date; end: Date } {
  return { start: startOf(first), end: new Date(Number(startOf(last)) + DAY_MS) }
}
