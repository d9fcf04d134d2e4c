import { dateLibrary, parseCloudDate } from '@/helper/Function/dates'

/** A time of an order in local time; empty when there is none or it can't be read. */
export function formatOrderTime(time: Date | string | null | undefined, format = 'DD/MM/YYYY HH:mm:ss'): string {
  const date = time instanceof Date ? time : parseCloudDate(time)
  return date ? dateLibrary(date).format(format) : ''
}
