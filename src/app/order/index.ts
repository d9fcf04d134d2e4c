/** Presales and comandas, customer orders, service orders and pizzas. */

export { closeCustomerOrderView } from './closeCustomerOrderView'
export { closeCustomerLastPurchases, selectCustomerLastPurchase } from './customerLastPurchases'
export { cancelCustomerOrderPayment, startCustomerOrderPayment } from './customerOrderPayment'
export { joinForecastDate, splitForecastDate } from './forecastDate'
export { formatPizzaPrintLines } from './formatPizzaPrintLines'
export { getPizzaStartingPrices, type PizzaStartingPrices } from './getPizzaStartingPrices'
export { isPizzaItem } from './isPizzaItem'
export { isPizzaSize } from './isPizzaSize'
export { isDeliveryFeeMode, parsePortalFlag, serviceOrderAllowedInOperation } from './orderSettings'
export { deletePreSale, markPreSaleConsumedOffline } from './paidPreSales'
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
export { refuseSaleAdjustmentWithServiceOrder } from './refuseSaleAdjustmentWithServiceOrder'
export { releaseServiceOrder } from './releaseServiceOrder'
export { cancelServiceOrderEntry } from './serviceOrderEntry'
export { hasServiceOrderSeller, isFromServiceOrder, refuseServiceOrderItemChange } from './serviceOrderLines'
export { setPreSalePlace } from './setPreSalePlace'
export { synchronizePizzaCatalog } from './synchronizePizzaCatalog'
export {
  cancelSelectedPreSale,
  insertPreSale,
  loadCustomerLastPurchases,
  loadPreSale,
  loadServiceOrder,
  openCustomerOrders,
  repeatCustomerPurchase,
  sendDocumentToProduction,
  startServiceOrderLoad,
  togglePreSaleSurchargeWaiver,
} from './unavailableOrders'
