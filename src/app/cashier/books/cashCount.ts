import { sumBy } from '@/helper/Function/lists'

/** Face values in cents. 100 cents is both a banknote and a coin. */
export const BANKNOTE_CENTS = [100, 200, 500, 1000, 2000, 5000, 10_000, 20_000]
export const COIN_CENTS = [5, 10, 25, 50, 100]

export const MAX_DENOMINATION_QUANTITY = 99_999
export const MAX_COUNT_TOTAL_CENTS = 99_999_999

/** How many pieces there are of each face value. */
export type Quantities = Record<string, number>

/** The money that the operator has counted. */
export interface CashCount {
  banknoteQuantities: Quantities
  coinQuantities: Quantities
  /** Other amounts, in reais. */
  extraValues: number[]
}

export const centsToValue = (cents: number) => Math.round(cents) / 100

export function sumPiecesCents(quantities: Quantities): number {
  return sumBy(Object.entries(quantities), ([cents, quantity]) => Number(cents) * (quantity || 0))
}

export function countTotalCents({ banknoteQuantities, coinQuantities, extraValues }: CashCount): number {
  const extraCents = sumBy(extraValues, value => Math.round(value * 100))
  return sumPiecesCents(banknoteQuantities) + sumPiecesCents(coinQuantities) + extraCents
}
