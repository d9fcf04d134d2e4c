/** Presales and comandas, customer orders, service orders and pizzas. */

export { isPizzaItem } from './isPizzaItem'
export { isPizzaSize } from './isPizzaSize'
export { buildPizzaLine, openPizzaAssembly, type PizzaLine, showPizzaError } from './pizzaAssembly'
export {
  continuePreSaleOpening,
  insertPreSaleProduct,
  savePreSale,
  shouldAutoApply10Percent,
  syncWholesalePrices,
  updatePreSaleFields,
  updatePreSaleProduct,
} from './preSaleSteps'
export { hasServiceOrderSeller, isFromServiceOrder, refuseServiceOrderItemChange } from './serviceOrderLines'
