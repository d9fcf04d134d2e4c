import type { AppState } from '@/core/store'

/** Taken before a wait; the function it answers tells whether the sale on screen is still that one. */
export function watchSale(getState: () => AppState): () => boolean {
  const { verantisSessionKey } = getState().SceneSale
  return () => getState().SceneSale.verantisSessionKey === verantisSessionKey
}
