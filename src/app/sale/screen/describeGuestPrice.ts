import { formatMoney } from '@/helper/Function/numbers'
import type { PizzaStartingPrices } from '@/order/rules/getPizzaStartingPrices'
import type { ProductRecord } from '@/type/database'

/** What a guest reads as a product's price: a size of pizza costs what its flavours cost. */
export function describeGuestPrice({ idproduct, price }: ProductRecord, pizzaPrices: PizzaStartingPrices): string {
  const pizzaCents = pizzaPrices.get(idproduct)
  if (pizzaCents === undefined) return formatMoney(price)
  return pizzaCents === null ? 'Sem sabor disponível' : `A partir de ${formatMoney(pizzaCents / 100)}`
}
