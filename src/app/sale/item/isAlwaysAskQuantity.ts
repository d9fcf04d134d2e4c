import type { AppState } from '@/core'

/** The traditional counter may ask the quantity of every unit product. */
export function isAlwaysAskQuantity(_state: AppState): boolean {
  throw new Error('isAlwaysAskQuantity is not filled in yet')
}
