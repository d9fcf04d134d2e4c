import { db } from '@/helper/Database/database'
import { getSeriesKey } from '@/helper/Database/seriesNumbers'
import { isReturnOnPortal } from '@/payment/portal/findExchangeVoucher'
import type { HelperSettings } from '@/type/HelperSettings'

const LENGTH = 8
const SEQUENCE_LENGTH = 5

const toText = (number: number) => String(number).padStart(LENGTH, '0')

/**
 * The next number of a document that the tax authority does not number, each operation in a series of its own. The last
 * one is remembered beside the documents: old ones are cleaned away, and two vouchers must never share a number.
 */
export async function nextNonFiscalNumber(
  operation: string,
  { general }: Pick<HelperSettings, 'general'>,
  step = 1,
): Promise<string> {
  const key = getSeriesKey(operation)
  return db.transaction('rw', db.document, db.meta, async () => {
    const remembered = Number((await db.meta.get(key))?.value) || 0
    // Documents restored from the Portal may be ahead of what this database remembers.
    const ahead = await db.document
      .where('document_number')
      .above(toText(remembered))
      .reverse()
      .filter(document => document.operation === operation && String(document.document_number).length === LENGTH)
      .first()
    const next = Number(ahead?.document_number ?? remembered) + step
    const number = next < 100 ? startSeries(general.terminalNumber, next) : next
    await db.meta.put({ key, value: number })
    return toText(number)
  })
}

const WIDEST_STEP = 4096

/**
 * The next number of a return, under which its voucher will be looked for. This computer may have replaced another one, or
 * have lost its last days: then the Portal has returns that it does not know, and the series goes on behind them.
 */
export async function nextReturnNumber(settings: Pick<HelperSettings, 'general'>): Promise<string> {
  let number = await nextNonFiscalNumber('sale-return', settings)
  for (let step = 1; step <= WIDEST_STEP && (await isReturnOnPortal(number)); step *= 2) {
    number = await nextNonFiscalNumber('sale-return', settings, step)
  }
  return number
}

/** A series starts with the terminal's number, so that two terminals of a store never give the same one. */
function startSeries(terminalNumber: unknown, next: number): number {
  const terminal = Number.parseInt(String(terminalNumber), 10) || ''
  return Number(`${terminal}${String(next).padStart(SEQUENCE_LENGTH, '0')}`)
}
