import dayjs from 'dayjs'
import customParseFormat from 'dayjs/plugin/customParseFormat'
import relativeTime from 'dayjs/plugin/relativeTime'
import utc from 'dayjs/plugin/utc'
import 'dayjs/locale/pt-br'

dayjs.extend(customParseFormat)
dayjs.extend(relativeTime)
dayjs.extend(utc)
dayjs.locale('pt-br')

/** Dates for people: Brazilian Portuguese, local time. */
export const dateLibrary = dayjs

/** 2025-03-10 to 10/03/2025. */
export function dateIsoToBr(text: string): string {
  return text.includes('-') ? text.split('-').reverse().join('/') : text
}

/** Whether the text is a real calendar date written as YYYY-MM-DD. */
export function isIsoDate(text: string): boolean {
  if (!/^\d{4}-\d{2}-\d{2}$/.test(text)) return false
  const date = new Date(`${text}T00:00:00Z`)
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(text)
}

/** A time as the Portal writes it: a date and a time joined by a space are UTC. Null when unreadable. */
export function parseCloudDate(text: string | null | undefined): Date | null {
  if (!text) return null
  const date = new Date(text.includes('T') ? text : `${text.replace(' ', 'T')}Z`)
  return Number.isNaN(date.getTime()) ? null : date
}

export function getSecondsSinceMidnight(now = new Date()): number {
  return now.getHours() * 3600 + now.getMinutes() * 60 + now.getSeconds()
}
