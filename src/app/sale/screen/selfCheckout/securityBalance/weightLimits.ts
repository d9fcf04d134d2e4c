/** How far the bags may weigh from what is expected of them. All weights are grams. */

/** Below this a scale can't tell goods from a draught. */
const FINEST_GRAMS = 20
/** What an empty bag or a purse may weigh. */
const COARSEST_GRAMS = 100

export interface ConfirmedItem {
  quantity: number
  securityweight: number
}

/** The lightest thing that can be taken out of the bags. */
export function getSmallestConfirmedChunk(items: Iterable<ConfirmedItem>): number {
  const chunks = [...items]
    .filter(({ quantity, securityweight }) => quantity > 0 && securityweight > 0)
    .map(({ quantity, securityweight }) => securityweight * Math.min(quantity, 1))
  return chunks.length > 0 ? Math.min(...chunks) : 0
}

export function getTolerance(grams: number, tolerancePercent: number): number {
  return Math.max((grams * tolerancePercent) / 100, FINEST_GRAMS)
}

export function getAlarmMargin(confirmedWeight: number, tolerancePercent: number): number {
  return Math.max((confirmedWeight * tolerancePercent) / 100, COARSEST_GRAMS)
}

export function getRemovalLimit(bags: {
  confirmedWeight: number
  tolerancePercent: number
  smallestChunkGrams: number
  allowanceGrams: number
}): number {
  const { confirmedWeight, tolerancePercent, smallestChunkGrams, allowanceGrams } = bags
  const limit =
    smallestChunkGrams > 0
      ? Math.max(Math.min(smallestChunkGrams, confirmedWeight) / 2, FINEST_GRAMS)
      : getAlarmMargin(confirmedWeight, tolerancePercent)
  return limit + allowanceGrams
}

export function isWeightRemoved(bags: { actualGrams: number; confirmedWeight: number; limit: number }): boolean {
  return bags.confirmedWeight > 0 && bags.actualGrams < bags.confirmedWeight - bags.limit
}

/** Beside goods of unknown weight, the known ones count as bagged when at least their weight has come. */
export function isMixedWeightConfirmed(bags: {
  actualGrams: number
  confirmedWeight: number
  pendingWeight: number
  tolerancePercent: number
  baselineMayHaveDropped: boolean
}): boolean {
  const least = (bags.pendingWeight * (100 - bags.tolerancePercent)) / 100
  return !bags.baselineMayHaveDropped && bags.actualGrams - bags.confirmedWeight >= least
}
