import type { SaleProduct } from '@/type/SaleProduct'

export const PIZZA_EDIT_REFUSED_MESSAGE =
  'A pizza não pode ser editada depois de lançada. Cancele o item e lance a pizza de novo.'

export function isPizzaItem(line: Pick<Partial<SaleProduct>, 'pizzasnapshot'>): boolean {
  return Boolean(line.pizzasnapshot)
}
