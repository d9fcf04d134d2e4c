import type { SceneSaleState } from '@/type/SceneSale'

/** How the line being entered came in: stored with it. */
export function getProductEntryMethod(_sale: SceneSaleState): string {
  throw new Error('getProductEntryMethod is not built yet')
}
