import type { SaleProduct } from '@/type/SaleProduct'

export function isPizzaItem(line: Pick<Partial<SaleProduct>, 'pizzasnapshot'>): boolean {
  return Boolean(line.pizzasnapshot)
}
