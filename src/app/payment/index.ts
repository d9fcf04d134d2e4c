/** Paying a sale, and the rules that set its prices. */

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
export { deleteDocumentWithLines } from './deleteDocumentWithLines'
export { hasServiceSale, isPrimaryDocument, splitDocumentTotalsByKind } from './documentKinds'
export { hasCustomerCpfCnpj } from './hasCustomerCpfCnpj'
export {
  checkItemLimits,
  getItemSurchargeForQuantity,
  type ItemLimits,
  isValidItemQuantity,
  MIN_ITEM_QUANTITY,
} from './itemLimits'
export { askPriceList, getLowestPrice, getSalePriceListIds, selectPriceList } from './priceLists'
export {
  abandonVerantisTransaction,
  applyCresceVendasDiscounts,
  cancelMercafacilTransaction,
  isVerantisEnabled,
  removeVerantisBenefit,
  validateVerantis,
} from './promotionClubs'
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
export { applyWholesalePrices, computeWholesalePrices, removeWholesalePrice } from './wholesalePrices'
