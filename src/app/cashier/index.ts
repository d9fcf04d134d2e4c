/** What the cashier offers to the other subjects. */
export { type BleedGate, checkBleedLimit, isBleedLimitBlocking, refreshBleedGate } from './bleedLimit'
export { buildCashierReport } from './buildCashierReport'
export {
  closeCashierHistory,
  deleteCashierHistoryMovement,
  openCashierHistory,
  reprintCashierHistoryMovement,
} from './cashierHistory'
export { buildCashRefundReversal, handOverCash, recordCashRefund } from './cashRefunds'
export { type CashierPaymentMethodBalance, getCashierPaymentMethodBalance } from './getCashierPaymentMethodBalance'
export { checkOpenCashierInCloud, describeIdentityConflict, restoreOpenCashierFromCloud } from './openCashierInCloud'
export { closeCashierMovement, openCashierMovement } from './openCashierMovement'
export { openClosingCorrection } from './openClosingCorrection'
export { printCashierMovementReceipt } from './printCashierMovementReceipt'
export { printCashierOpeningReceipt, printCashierReport } from './printCashierReport'
export { settleCashRefunds } from './settleCashRefunds'
export { warnOfClosedCashier } from './warnOfClosedCashier'
