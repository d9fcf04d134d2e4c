import { sumBy } from '@/helper/Function/lists'
import { parseNumber, roundDecimals } from '@/helper/Function/numbers'

const toNumber = (value: unknown) => (typeof value === 'number' ? value || 0 : (parseNumber(value) ?? 0))

/** Adds up stored amounts, which may be texts; a missing or unreadable one counts 0. */
export function sumAmounts<Row>(rows: readonly Row[], amountOf: (row: Row) => unknown, decimals = 2): number {
  return roundDecimals(
    sumBy(rows, row => toNumber(amountOf(row))),
    decimals,
  )
}
