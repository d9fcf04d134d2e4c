/** Paying a sale, and the rules that set its prices. */

export { applyDocumentDiscount, type DocumentDiscountResult } from './applyDocumentDiscount'
export {
  type ComboRow,
  getComboGroupIndexes,
  getComboItemDiscount,
  getDiscountWithoutCombo,
  groupComboRows,
  isComboGroupingModel,
  isComboItem,
  isComboParentShown,
  sumComboDiscounts,
} from './comboLines'
export {
  askCustomerCpfCnpj,
  getCustomerCpfCnpjRequiredMessage,
  isCustomerCpfCnpjRequired,
  requiresCustomerCpfForAlcoholic,
  requiresRegisteredCustomerForAlcoholic,
} from './customerRequirements'
export { deleteDocumentWithLines } from './deleteDocumentWithLines'
export { hasServiceSale, isPrimaryDocument, splitDocumentTotalsByKind } from './documentKinds'
export { type CustomerRecord, fetchCustomer } from './fetchCustomer'
export { hasCustomerCpfCnpj } from './hasCustomerCpfCnpj'
export { confirmCashbackCustomer, confirmCovenantCustomer, confirmPaymentCustomer } from './identifiedPayer'
export {
  checkItemLimits,
  getItemSurchargeForQuantity,
  type ItemLimits,
  isValidItemQuantity,
  MIN_ITEM_QUANTITY,
} from './itemLimits'
export {
  applyPriceListByCpfCnpj,
  applyPriceListsToSale,
  applyVipPrices,
  identifyLoyaltyCustomer,
  identifyVipCustomer,
} from './loyaltyPrices'
export { openCustomerRegistration, type RegistrationReason } from './openCustomerRegistration'
export {
  cancelPayment,
  confirmPaymentInstallments,
  confirmPaymentValue,
  finalizeSale,
  finishSaleEarly,
  nextFinalizeStatusEvent,
  payWithExchangeVoucherDocument,
  selectPaymentMethod,
} from './paymentSteps'
export { askPriceList, getLowestPrice, getSalePriceListIds, selectPriceList } from './priceLists'
export {
  abandonVerantisTransaction,
  applyCresceVendasDiscounts,
  cancelMercafacilTransaction,
  isVerantisEnabled,
  removeVerantisBenefit,
  validateVerantis,
} from './promotionClubs'
export {
  applyPromotionResults,
  describeMissingItems,
  findNearPromotions,
  type PromotionOutcome,
  processPromotionConditions,
  verifyPromotionTrigger,
} from './promotionEngine'
export { findHeldServiceCompanion, releaseHeldServiceReceipts } from './releaseHeldServiceReceipts'
export {
  checkProductStock,
  isPosServiceSaleEnabled,
  isServiceKind,
  STOCK_STATUS_INSUFFICIENT,
  STOCK_STATUS_UNVERIFIED,
  type StockCheck,
  warnStockUnverified,
} from './stockCheck'
export { verifyAlcoholicSaleCustomer } from './verifyAlcoholicSaleCustomer'
export { applyWholesalePrices, computeWholesalePrices, removeWholesalePrice } from './wholesalePrices'
