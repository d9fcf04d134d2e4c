import type { ProductComplementSelection } from '@/type/SaleProduct'

/** What the chosen complements add to the unit price; no price list and no quantity makes them cheaper. */
export function getComplementsPrice(complements: ProductComplementSelection | null): number {
  return Object.values(complements ?? {})
    .flatMap(group => Object.values(group ?? {}))
    .reduce((sum, { price, quantity }) => sum + Number(price || 0) * Number(quantity || 0), 0)
}
