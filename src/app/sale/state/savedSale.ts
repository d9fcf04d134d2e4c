/** The sale on screen, as it lies on the disk for a restart. */

import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import type { SceneSaleState } from '@/type/SceneSale'
import { setSaleAttempt } from './saleAttempt'
import { serializeSaleInPieces } from './serializeSale'

export type SavedSale = Partial<SceneSaleState>

const SAVED_SALE = 'lastSceneSaleState'

export function saveSale(sale: SceneSaleState): void {
  storage.setItem(SAVED_SALE, serializeSaleInPieces(sale))
}

/**
 * The stored JSON is only declared to be of this type, not checked, so a reader must expect absent
 * fields.
 */
export function readSavedSale(): SavedSale | null {
  return parseJson<SavedSale>(storage.getItem(SAVED_SALE))
}

export function forgetSavedSale(): void {
  storage.removeItem(SAVED_SALE)
  // The attempt goes together with the sale; left behind, its identity would outlast the lines it
  // belonged to.
  setSaleAttempt(null, null)
}
