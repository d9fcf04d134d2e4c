import type { SceneSaleState } from '@/type/SceneSale'

/** The customer has already paid a marketplace for exactly these lines: nothing may change them or ask about them. */
export function isMarketplaceSale({ ifoodOrder, food99Order }: Pick<SceneSaleState, 'ifoodOrder' | 'food99Order'>) {
  return Boolean(ifoodOrder || food99Order)
}
