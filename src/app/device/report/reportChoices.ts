/** What the forms of the reports offer to choose from. */

import { listActivePaymentMethods } from '@/cashier/books/paymentMethods'
import { db } from '@/helper/Database/database'
import { dateLibrary, isIsoDate } from '@/helper/Function/dates'
import { createdIn } from '@/payment/records/readDocumentRows'
import { getPeriodOfDays } from './reportDays'

export interface ReportChoice {
  value: string
  label: string
}

const byLabel = (a: ReportChoice, b: ReportChoice) => a.label.localeCompare(b.label)
/**
 * No-break spaces, because HTML would collapse a run of ordinary ones into a single space.
 */
const GAP = '\u00a0'.repeat(5)

/** Who made a document within the days. */
export async function listOperatorChoices(date1: string, date2: string): Promise<ReportChoice[]> {
  // A date still being typed offers no choices instead of querying an invalid period.
  if (!isIsoDate(date1) || !isIsoDate(date2)) return []
  const documents = await createdIn(db.document, getPeriodOfDays(date1, date2)).toArray()
  const ids = new Set(documents.map(document => document.iduser))
  // Only users still in the table are offered, each once, however many documents they made.
  const users = (await db.user.toArray()).filter(user => ids.has(user.iduser))
  return users.map(user => ({ value: user.iduser, label: user.name ?? '' })).sort(byLabel)
}

/** The cashiers closed on the day, and those opened on it that are still open. */
export async function listCashierChoices(date: string): Promise<ReportChoice[]> {
  if (!isIsoDate(date)) return []
  const { start, end } = getPeriodOfDays(date)
  const hour = (time: Date) => dateLibrary(time).format('HH[h]mm')
  // The order of opening is kept in the list; unlike the other choices, these are not sorted by
  // label.
  const cashiers = await db.cashiercontrol.orderBy('opened').toArray()
  // The closing time decides, or the opening time while there is none. A cashier opened at 22:00
  // and closed at 06:00 thus belongs to the second day. The end is excluded, so midnight belongs
  // to the next day.
  return cashiers
    .filter(({ opened, closed }) => (closed ?? opened) >= start && (closed ?? opened) < end)
    .map(({ idcashiercontrol, user_name, opened, closed }) => ({
      value: idcashiercontrol,
      label: [
        user_name,
        `Abertura: ${hour(opened)}`,
        closed ? `Fechamento: ${hour(closed)}` : 'Em aberto (parcial)',
      ].join(GAP),
    }))
}

export async function listPaymentMethodChoices(): Promise<ReportChoice[]> {
  const methods = await listActivePaymentMethods()
  return methods.map(method => ({ value: method.idpaymentmethod, label: method.name })).sort(byLabel)
}
