import { db } from '@/helper/Database/database'
import { getSeriesKey, raiseSeriesNumbers } from '@/helper/Database/seriesNumbers'
import { isReturnOnPortal } from '@/payment/portal/findExchangeVoucher'
import { searchSaleNumbers } from '@/payment/portal/searchSaleNumbers'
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

/**
 * A new computer may take the place of another one, whose sales the Portal has: its sales are numbered behind them. Asked
 * once, when the computer is registered: no sale waits for the Portal.
 */
export async function continueSaleNumbers({ general }: Pick<HelperSettings, 'general'>): Promise<void> {
  let next = 1
  const getNumber = () => startSeries(general.terminalNumber, next)
  for (let step = 1; step <= WIDEST_SALE_STEP && (await hasSaleFrom(getNumber())); step *= 2) next += step
  if (next > 1) await raiseSeriesNumbers({ sale: getNumber() - 1 })
}

const WIDEST_SALE_STEP = 32_768

/** Whether the Portal has a sale of this number, or of one of the few behind it: that very one may be cancelled. */
async function hasSaleFrom(number: number): Promise<boolean> {
  const beginning = toText(number).slice(0, -1)
  const numbers = await searchSaleNumbers(beginning)
  // Whatever else its search finds: coupons have shorter numbers, other terminals other beginnings.
  return numbers.some(known => known.length === LENGTH && known.startsWith(beginning) && Number(known) >= number)
}

/** A series starts with the terminal's number, so that two terminals of a store never give the same one. */
function startSeries(terminalNumber: unknown, next: number): number {
  const terminal = Number.parseInt(String(terminalNumber), 10) || ''
  return Number(`${terminal}${String(next).padStart(SEQUENCE_LENGTH, '0')}`)
}
