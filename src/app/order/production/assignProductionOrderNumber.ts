import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import type { DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'

/** Gives a sale the number its customer is called by: the terminal's number, then today's sequence (31, … 39, 310). */
export async function assignProductionOrderNumber(
  document: DocumentRecord,
  { general }: Pick<HelperSettings, 'general'>,
): Promise<void> {
  if (document.presale_identificator) return
  const terminalNumber = String(general.terminalNumber ?? '')
  const midnight = dateLibrary(trustedNow()).startOf('day').toDate()
  let highest = 0
  await db.document
    .where('created')
    .aboveOrEqual(midnight)
    .each(({ presale_identificator: number }) => {
      if (!number?.startsWith(terminalNumber)) return
      highest = Math.max(highest, Number.parseInt(number.slice(terminalNumber.length), 10) || 0)
    })
  await storeOrderNumber(document, `${terminalNumber}${highest + 1}`)
}

/** The record at hand takes the number too: its coupon is printed from it. */
export async function storeOrderNumber(document: DocumentRecord, number: string): Promise<void> {
  await db.document.update(document.iddocument, { presale_identificator: number })
  document.presale_identificator = number
}
