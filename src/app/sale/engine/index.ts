/** The sale itself: its state, its totals, its way to payment, its cancellation, and the guards that register it once. */

export { cancelFinishedDocument } from './cancellation/cancelFinishedDocument'
export {
  abandonCancellationReason,
  type CancelReason,
  confirmCancellationReason,
  isCancelReasonRequired,
  openCancellationReason,
  performCancellation,
  requestCancellation,
} from './cancellation/cancellationRequest'
export { cancelOpenSale } from './cancellation/cancelOpenSale'
export { notePaymentReturned } from './cancellation/notePaymentReturned'
export { reverseTefPayment } from './cancellation/reverseTefPayment'
export { type UndoPaymentsOptions, undoSalePayments } from './cancellation/undoSalePayments'
export { clearNfeModelWithoutCustomer, confirmCustomerCpfCnpj, skipCustomerCpfCnpj } from './customer/customerCpfCnpj'
export {
  cancelCovenantPinOnPinPad,
  requestCovenantPinOnPinPad,
  requestCpfCnpjOnPinPad,
} from './customer/pinPadEntry'
export {
  acceptPromotionCpfCnpjOnDocument,
  confirmPromotionCpfCnpj,
  declinePromotionCpfCnpjOnDocument,
  identifyFidelityCustomer,
  reidentifyPromotionCustomer,
  skipPromotionCpfCnpj,
} from './customer/promotionCpfCnpj'
export { setCustomerEmail } from './customer/setCustomerEmail'
export { toggleNfeRequest } from './customer/toggleNfeRequest'
export { applySaleDiscount } from './discount/applySaleDiscount'
export {
  applyComboGroupDiscount,
  type DiscountCap,
  gatherComboGroupDiscount,
  getComboGroupDiscountCap,
  getItemDiscountCap,
  getOperatorDiscount,
} from './discount/discountCaps'
export { applyItemDiscount, cancelItemDiscountEntry } from './discount/itemDiscount'
export { applyItemSurcharge, cancelItemSurchargeEntry, getOwnSurcharge } from './discount/itemSurcharge'
export { billBudget, searchBudgetToBill } from './document/billBudget'
export { printDocumentOnFinalize } from './document/printDocumentOnFinalize'
export {
  leaveReloadView,
  recoverCancelledSale,
  reloadItemsIntoSale,
  viewDocumentForReload,
} from './document/reloadSale'
export { reprintDocument } from './document/reprintDocument'
export { confirmProductsForReturn, isSaleReturnWithNfe, loadDocumentForReturn } from './document/saleReturn'
export { savePreSaleAndReset } from './document/savePreSaleAndReset'
export { searchDocuments, waitForDocumentSearch } from './document/searchDocuments'
export { sendReceiptByEmail } from './document/sendReceiptByEmail'
export { startDocumentCancellation } from './document/startDocumentCancellation'
export {
  diffSaleLiveEvents,
  isSaleLiveEventsEnabled,
  makeSaleLiveEvent,
  queueSaleLiveEvents,
  removeSaleLiveEvents,
  type SaleLinesPicture,
  type SaleLiveEvent,
  type SaleLiveEventDetails,
  type SaleLiveEventItem,
  type SaleLiveEventType,
  setSaleLiveEventsEnabled,
  setSaleLiveEventsListener,
  snapshotSaleLines,
  takeSaleLiveEvents,
} from './event/saleLiveEvents'
export {
  blockDuplicateSaleAttempt,
  blockDuplicateTefSale,
  checkRestoredSaleDuplicates,
  SaleAttemptAlreadyRegisteredError,
  TefPaymentAlreadyRegisteredError,
} from './guard/duplicateSale'
export { findRegisteredTefPayment, type RegisteredTefPayment } from './guard/findRegisteredTefPayment'
export {
  findRegisteredSaleAttempt,
  getSaleAttempt,
  type SaleAttempt,
  setSaleAttempt,
  toIsoTime,
} from './guard/saleAttempt'
export { discardSiTefRolledBackPayments, getSiTefBootConfirmationFilter } from './guard/siTefRecovery'
export { cancelSaleItem } from './line/cancelSaleItem'
export {
  changeLineQuantity,
  decreaseProductQuantity,
  editLineQuantity,
  increaseProductQuantity,
} from './line/changeQuantity'
export {
  buildRemovedQuantityRecord,
  continueQuantityReduction,
  isQuantityReductionRecorded,
  requestQuantityReduction,
} from './line/quantityReduction'
export { rescaleLine } from './line/rescaleLine'
export { selectNextLine, selectPreviousLine } from './line/selectLine'
export { closeCategory, loadCategoryList, selectCategory } from './list/categories'
export { loadPaymentMethodList } from './list/loadPaymentMethodList'
export { askConsumptionType } from './payment/askConsumptionType'
export { askPriorityType } from './payment/askPriorityType'
export { backToPaymentMethods } from './payment/backToPaymentMethods'
export { backToProductsFromPayment } from './payment/backToProductsFromPayment'
export { matchAllowedCardBrand, recordCardBrandMismatch } from './payment/cardBrand'
export { checkSaleTotalLimit } from './payment/checkSaleTotalLimit'
export { goToPayment } from './payment/goToPayment'
export { confirmPaymentNsu, continuePaymentAfterNsu } from './payment/paymentNsu'
export { pixField } from './payment/pixField'
export { checkPromotionMissing, showPromotionMissingAlert } from './payment/promotionMissing'
export {
  isSaleKept,
  keepSaleBeforePromotions,
  leavePaymentPhase,
  restoreSaleBeforePromotions,
  SALE_BEFORE_METHOD,
  SALE_BEFORE_PAYMENT,
} from './payment/saleBeforePromotions'
export { showChangeDialog } from './payment/showChangeDialog'
export { showNextFinalizeStatus } from './payment/showNextFinalizeStatus'
export { cancelTotalValueEntry, confirmTotalValueEntry } from './payment/totalValueEntry'
export { applyPromotions } from './promotion/applyPromotions'
export { applyReturnableVoucher } from './promotion/applyReturnableVoucher'
export { getStatusPrompt } from './state/getStatusPrompt'
export { publishSaleActions } from './state/publishSaleActions'
export { requestStorageFlush } from './state/requestStorageFlush'
export { type ResetSaleOptions, resetSaleState } from './state/resetSaleState'
export { getSaleCommandEnd, runSaleCommand, type SaleCommandOptions } from './state/runSaleCommand'
export { addSaleHold, type SaleHold } from './state/saleHolds'
export { createSaleMiddleware } from './state/saleMiddleware'
export { isSaleAction, type SaleAction, saleReducer } from './state/saleReducer'
export {
  getStartOperation,
  hasAlcoholicProduct,
  hasProductionPlaceItems,
  isPaidOperation,
  isPaymentStatus,
  isPresaleManagementStatus,
  isPromotionClubActive,
  isSaleEmpty,
} from './state/saleTests'
export { serializeSale } from './state/serializeSale'
export { setConsumptionTypeInNote } from './state/setConsumptionTypeInNote'
export { updateSaleReducer } from './state/updateSaleReducer'
export { writeKeyboardDisplay } from './state/writeKeyboardDisplay'
export { applySalePromotionValue } from './totals/applySalePromotionValue'
export { applySaleSurcharge, type SaleSurchargeOptions } from './totals/applySaleSurcharge'
export { calculateSaleTotals, getSaleTotals } from './totals/calculateSaleTotals'
export { getFocusedSaleProduct } from './totals/getFocusedSaleProduct'
export { moveSurchargeOffCancelledLines } from './totals/moveSurchargeOffCancelledLines'
export {
  clearPaymentMethodAdjustment,
  computePaymentMethodAdjustment,
  describePaymentMethodAdjustment,
  replaceSummaryLine,
  type SpreadAdjustments,
  setPaymentMethodAdjustment,
  spreadPaymentMethodAdjustments,
} from './totals/paymentMethodAdjustment'
export { perUnit } from './totals/perUnit'
export {
  getLineGrossCents,
  getLineNetCents,
  splitByLargestRemainder,
  splitByLargestRemainderByProduct,
  splitWithinCaps,
  toCents,
} from './totals/splitCents'
