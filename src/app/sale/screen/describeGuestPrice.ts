import { formatMoney } from '@/helper/Function/numbers'
import type { PizzaStartingPrices } from '@/order/rules/getPizzaStartingPrices'
import type { ProductRecord } from '@/type/database'

/** What a guest reads as a product's price: a size of pizza costs what its flavours cost. */
export function describeGuestPrice({ idproduct, price }: ProductRecord, pizzaPrices: PizzaStartingPrices): string {
  const pizzaCents = pizzaPrices.get(idproduct)
  if (pizzaCents === undefined) return formatMoney(price)
  if (pizzaCents === null) return 'Sem sabor disponível'
  // A narrow card breaks the line before the amount, not inside it.
  return `A partir de ${formatMoney(pizzaCents / 100).replace(' ', '\u00a0')}`
}
