import type { AppState } from '@/core/store'

/** Taken before a wait; the function it answers tells whether the sale on screen is still that one. */
export function watchSale(getState: () => AppState): () => boolean {
  const { saleKey } = getState().SceneSale
  return () => getState().SceneSale.saleKey === saleKey
}
