import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import type { DocumentRecord } from '@/type/database'

/**
 * Gives a sale the number its customer is called by: the terminal's number, then today's sequence (31, … 39, 310), without
 * those of open comandas.
 */
export async function assignProductionOrderNumber(document: DocumentRecord, terminalNumber: string): Promise<void> {
  if (document.presale_identificator) return
  const midnight = dateLibrary(trustedNow()).startOf('day').toDate()
  let highest = 0
  await db.document
    .where('created')
    .aboveOrEqual(midnight)
    .each(({ presale_identificator: number }) => {
      if (!number?.startsWith(terminalNumber)) return
      highest = Math.max(highest, Number.parseInt(number.slice(terminalNumber.length), 10) || 0)
    })
  // Two tickets with one number would be taken to the same table.
  let sequence = highest + 1
  while (await db.presale.where('identificator').equals(`${terminalNumber}${sequence}`).count()) sequence += 1
  await storeOrderNumber(document, `${terminalNumber}${sequence}`)
}

/** The record at hand takes the number too: its coupon is printed from it. */
export async function storeOrderNumber(document: DocumentRecord, number: string): Promise<void> {
  await db.document.update(document.iddocument, { presale_identificator: number })
  document.presale_identificator = number
}
