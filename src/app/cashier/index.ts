/** What the cashier offers to the other subjects. */
export { type BleedGate, checkBleedLimit, isBleedLimitBlocking, refreshBleedGate } from './bleedLimit'
export { buildCashierReport } from './buildCashierReport'
export { type CashierPaymentMethodBalance, getCashierPaymentMethodBalance } from './getCashierPaymentMethodBalance'
export { checkOpenCashierInCloud, describeIdentityConflict, restoreOpenCashierFromCloud } from './openCashierInCloud'
export { openCashierMovement } from './openCashierMovement'
export { openClosingCorrection } from './openClosingCorrection'
export { printCashierOpeningReceipt, printCashierReport } from './printCashierReport'
export { recordCashRefund, settleCashRefunds } from './settleCashRefunds'
