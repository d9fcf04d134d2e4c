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
  changeCustomerStatementPeriod,
  closeCustomerBillPayment,
  closeCustomerStatement,
  confirmBillPaymentCpfCnpj,
  loadCustomerStatement,
  printCustomerStatement,
} from './customerAccount'
export { cancelCustomerName, confirmCustomerName } from './customerName'
export {
  askCustomerCpfCnpj,
  getCustomerCpfCnpjRequiredMessage,
  isCustomerCpfCnpjRequired,
  requiresCustomerCpfForAlcoholic,
  requiresRegisteredCustomerForAlcoholic,
} from './customerRequirements'
export { deleteDocumentWithLines } from './deleteDocumentWithLines'
export { getDocumentGroup, getDocumentGroupTefPayments } from './documentGroup'
export { hasServiceSale, isPrimaryDocument, splitDocumentTotalsByKind } from './documentKinds'
export { type AddPaymentOptions, addPayment } from './entry/addPayment'
export { buildPixStaticCode } from './entry/buildPixStaticCode'
export { cancelPayment } from './entry/cancelPayment'
export { checkCardBrand } from './entry/checkCardBrand'
export { confirmPaymentInstallments } from './entry/confirmPaymentInstallments'
export { confirmPaymentValue } from './entry/confirmPaymentValue'
export {
  cancelExchangeVoucherRemainder,
  keepExchangeVoucherRemainder,
  payWithExchangeVoucher,
  refundExchangeVoucherRemainder,
  releaseExchangeVoucherPayment,
} from './entry/exchangeVoucher'
export {
  confirmCashbackCpfCnpj,
  confirmCovenantCpfCnpj,
  confirmCovenantPin,
  confirmPaymentCustomerCpfCnpj,
} from './entry/identifiedPayers'
export { NSU_MAX_LENGTH, normalizeNsu } from './entry/normalizeNsu'
export { selectPaymentMethod } from './entry/selectPaymentMethod'
export { releaseVouchersOfDocuments } from './exchangeVoucherBalance'
export { type CustomerRecord, fetchCustomer } from './fetchCustomer'
export { finalizeSale } from './finalize/finalizeSale'
export { isFinalizingSale } from './finalize/finalizingFlag'
export { withdrawFirstTry } from './finalize/firstTry'
export { type FinalizeOptions, finishSaleEarly, nextFinalizeStatusEvent } from './finalize/postSale'
export { refreshExchangeVoucher } from './findExchangeVoucher'
export { getComplementsPrice } from './getComplementsPrice'
export { hasCustomerCpfCnpj } from './hasCustomerCpfCnpj'
export { isMarketplaceSale } from './isMarketplaceSale'
export {
  checkItemLimits,
  getItemSurchargeForQuantity,
  type ItemLimits,
  isValidItemQuantity,
  MIN_ITEM_QUANTITY,
} from './itemLimits'
export { confirmRegisteredCustomer, isNfeSale, leaveCustomerRegistration } from './leaveCustomerRegistration'
export {
  applyPriceListByCpfCnpj,
  applyPriceListsToSale,
  applyVipPrices,
  confirmFidelityCpfCnpj,
  identifyLoyaltyCustomer,
  identifyVipCustomer,
  skipFidelityCpfCnpj,
} from './loyaltyPrices'
export { openCustomerRegistration, type RegistrationReason } from './openCustomerRegistration'
export { openDeliveryCustomerSearch } from './openDeliveryCustomerSearch'
export { askPriceList, getLowestPrice, getSalePriceListIds, selectPriceList } from './priceLists'
export {
  abandonVerantisTransaction,
  applyCresceVendasDiscounts,
  cancelCresceVendasDocument,
  cancelMercafacilTransaction,
  isVerantisEnabled,
  removeVerantisBenefit,
  setVerantisIdentifier,
  skipVerantisIdentifier,
  startMercafacilTransaction,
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
export { applyWholesalePrices, computeWholesalePrices, priceByQuantity, removeWholesalePrice } from './wholesalePrices'
