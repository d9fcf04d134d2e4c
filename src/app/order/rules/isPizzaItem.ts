/*
 * Tells a pizza line from the others and words the refusals that concern one.
 */
import type { SaleProduct } from '@/type/SaleProduct'

export const PIZZA_EDIT_REFUSED_MESSAGE =
  'A pizza não pode ser editada depois de lançada. Cancele o item e lance a pizza de novo.'
export const PIZZA_QUANTITY_MESSAGE = 'A quantidade de pizza deve ser um número inteiro.'
export const PIZZA_ASSEMBLY_REQUIRED_MESSAGE =
  'Pizza precisa ser montada no caixa (tamanho e sabores) e não pode ser lançada por este caminho.'

/**
 * An object and a JSON text both count, so the line may be parsed or serialized; null or a missing
 * field means no pizza.
 */
export function isPizzaItem(line: Pick<Partial<SaleProduct>, 'pizzasnapshot'>): boolean {
  return Boolean(line.pizzasnapshot)
}
