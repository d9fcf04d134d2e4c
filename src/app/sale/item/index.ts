/** From a code, a scale label or a name to a priced line in the sale. */

export { addProduct, addProductsInSequence } from './addProduct'
export { applyAutomaticServiceFee } from './applyAutomaticServiceFee'
export { buildSaleProduct } from './buildSaleProduct'
export { cancelSaleDiscountEntry } from './cancelSaleDiscountEntry'
export { prepareProductSearch, takeFirstByName } from './catalogueNames'
export { changeComboQuantity } from './changeComboQuantity'
export { confirmProduct } from './confirmProduct'
export { confirmProductNote } from './confirmProductNote'
export { confirmProductPrice } from './confirmProductPrice'
export { confirmProductQuantity, type ReductionInfo } from './confirmProductQuantity'
export { confirmProductWeight } from './confirmProductWeight'
export {
  calculateGrantedDiscount,
  type GrantedDiscount,
  type GrantOptions,
  getMaxDiscountPercent,
  isDiscountWithinLimit,
  isItemDiscountOverLimit,
  isLineDiscountOverLimit,
  type LineGrantValues,
  type PricedLine,
  raisesGrantedShare,
} from './discountLimit'
export { processComboQueue } from './enterCombo'
export { type ComboFitting, type FittedChild, fitComboChildren } from './fitComboChildren'
export type { AddProductOutcome } from './insertLine'
export { isAlwaysAskQuantity } from './isAlwaysAskQuantity'
export { askPaymentCustomerCpfCnpj, reusePaymentCustomerCpfCnpj } from './paymentCustomer'
export {
  enterPriceConsult,
  isPriceConsultStatus,
  leavePriceConsult,
  PRICE_CONSULT_IDLE_MS,
  startNewPriceConsult,
} from './priceConsult'
export { requestComboCancellation } from './requestComboCancellation'
export { resetProduct } from './resetProduct'
export { resolvePendingTefTransactions } from './resolvePendingTefTransactions'
export { askReturnCustomerCpfCnpj, chooseCashReturn, chooseExchangeVoucherReturn } from './returnType'
export { closeProductSearch, runProductSearch } from './runProductSearch'
export { checkLabelWeight, readProductWeightFromScale } from './scaleReadings'
export { searchProductByCode } from './searchProductByCode'
export { searchProductsByCodePrefix } from './searchProductsByCodePrefix'
export { searchProductsByName } from './searchProductsByName'
export { selectProduct } from './selectProduct'
export { loginSeller, selectSellerByCode, setSaleSeller, skipSeller } from './seller'
export { showSaleError } from './showSaleError'
export { verifyRequestsOnFirstProduct } from './verifyRequestsOnFirstProduct'
