/** Presales and comandas, customer orders, service orders and pizzas. */

export { cancelCustomerOrderPayment, startCustomerOrderPayment } from './customerOrderPayment'
export { formatPizzaPrintLines } from './formatPizzaPrintLines'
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
export { hasServiceOrderSeller, isFromServiceOrder, refuseServiceOrderItemChange } from './serviceOrderLines'
export { synchronizePizzaCatalog } from './synchronizePizzaCatalog'
export {
  cancelSelectedPreSale,
  insertPreSale,
  loadCustomerLastPurchases,
  openCustomerOrders,
  sendDocumentToProduction,
  startServiceOrderLoad,
  togglePreSaleSurchargeWaiver,
} from './unavailableOrders'
