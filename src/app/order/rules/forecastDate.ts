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
