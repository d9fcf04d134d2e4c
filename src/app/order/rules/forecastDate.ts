/** When a delivery is expected, or its pickup: a day, and a time where one was agreed. */

const NO_TIME = '00:00'

/** The two fields of a stored forecast, in any of the forms in which it comes. */
export function splitForecastDate(text: string | null | undefined): { date: string; time: string } {
  const [, date = '', time = ''] = text?.match(/^(\d{4}-\d{2}-\d{2})(?:[ T](\d{2}:\d{2}))?/) ?? []
  return { date, time: time === NO_TIME ? '' : time }
}

/** As it is stored: 2025-03-07 18:30:00. Without a day there is no forecast. */
export function joinForecastDate(date: string | null | undefined, time: string | null | undefined): string {
  const [day] = date?.match(/^\d{4}-\d{2}-\d{2}/) ?? []
  return day ? `${day} ${/^\d{2}:\d{2}$/.test(time ?? '') ? time : NO_TIME}:00` : ''
}

export function normalizeForecastDate(text: string | null | undefined): string {
  const { date, time } = splitForecastDate(text)
  return joinForecastDate(date, time)
}

/** For people: "07/03/2025 às 18:30", or short "07/03 18:30". */
export function formatForecastDate(text: string | null | undefined, short = false): string {
  const { date, time } = splitForecastDate(text)
  if (!date) return ''
  const [year, month, day] = date.split('-')
  const parts = [short ? `${day}/${month}` : `${day}/${month}/${year}`, time]
  return parts.filter(Boolean).join(short ? ' ' : ' às ')
}
