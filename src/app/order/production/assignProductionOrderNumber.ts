import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { fetchAllPreSales, IN_BACKGROUND } from '@/order/portal/preSaleCalls'
import type { DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { PRESALETYPE_DEFAULT } from '@/type/sale'

/** The customer's change waits for this list. */
const LISTING_LIMIT_MS = 3_000

/**
 * Gives a sale the number its customer is called by: the terminal's number, then today's sequence (31, … 39, 310), without
 * those of open comandas.
 */
export async function assignProductionOrderNumber(
  document: DocumentRecord,
  { general, presale }: Pick<HelperSettings, 'general' | 'presale'>,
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
  // Two tickets with one number would be taken to the same table.
  const taken = presale.active ? await readOpenNumbers() : null
  let sequence = highest + 1
  while (taken?.has(`${terminalNumber}${sequence}`)) sequence += 1
  await storeOrderNumber(document, `${terminalNumber}${sequence}`)
}

/** This terminal knows only the comandas that it has listed itself: they stand in while the Portal is silent. */
async function readOpenNumbers() {
  const options = { ...IN_BACKGROUND, timeout: LISTING_LIMIT_MS }
  const open = await fetchAllPreSales(PRESALETYPE_DEFAULT, options).catch(() => db.presale.toArray())
  return new Set(open.map(({ identificator }) => identificator))
}

/** The record at hand takes the number too: its coupon is printed from it. */
export async function storeOrderNumber(document: DocumentRecord, number: string): Promise<void> {
  await db.document.update(document.iddocument, { presale_identificator: number })
  document.presale_identificator = number
}
