/** Card and Pix payments through the terminal's clients. */

export type { TefReversalResult } from './cardClient'
export {
  type CardFunction,
  getCardFunctionCode,
  interruptTefTransaction,
  isCardFunctionAvailable,
  runCardOperation,
  startTefAdministrativeMenu,
} from './cardOperations'
export { checkPayGoActivity } from './checkPayGoActivity'
export { cancelTefTransaction, finalizeTefTransaction } from './heldTransactions'
export {
  finalizeSiTefPendingTransactions,
  isPayGoLastTransactionFinished,
  type TefConfirmationFilter,
} from './pendingTransactions'
export { createPixCharge, getPixChargeStatus, type PixCharge } from './pixCharge'
export { readTefPinPadCpf, readTefPinPadPin, type TefPinPadReading } from './readPinPad'
export {
  type CardMethodResolution,
  canOfferInstallments,
  getPaymentTypeOverride,
  resolvePaymentMethodByCardModality,
} from './resolvePaymentMethodByCardModality'
export { startTefTransaction } from './startTefTransaction'
export { type TefCardResult, TefError } from './TefCardResult'
export {
  hasTefPayment,
  isTefPayment,
  isTefReversed,
  summarizePaymentsForAudit,
  summarizeTefReversal,
} from './tefPayments'
export {
  clearTefPending,
  discardTefPending,
  getTefPending,
  markTefPendingReturned,
  markTefPendingStarted,
  type TefPaymentData,
  type TefPendingMarker,
} from './tefPending'
