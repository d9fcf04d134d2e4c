import type { ProductComplementSelection } from '@/type/SaleProduct'

/** The chosen complements, a text for each group: "Molho: Barbecue, Alho (x2)". */
export function describeComplements(complements: ProductComplementSelection | null): string[] {
  return Object.entries(complements ?? {}).map(([group, items]) => `${group}: ${describeItems(items)}`)
}

/** The same without the groups, for a product inside a combo. */
export function describeAllComplements(complements: ProductComplementSelection | null): string {
  return Object.values(complements ?? {})
    .map(describeItems)
    .join(', ')
}

function describeItems(items: ProductComplementSelection[string]): string {
  return Object.entries(items)
    .map(([name, { quantity }]) => (quantity > 1 ? `${name} (x${quantity})` : name))
    .join(', ')
}
