/** Card and Pix payments through the terminal's clients. */

export { cancelTefTransaction, finalizeTefTransaction, type TefReversalResult } from './heldTransactions'
export {
  finalizeSiTefPendingTransactions,
  isPayGoLastTransactionFinished,
  type TefConfirmationFilter,
} from './pendingTransactions'
export { hasTefPayment, isTefPayment, summarizePaymentsForAudit, summarizeTefReversal } from './tefPayments'
export { clearTefPending, getTefPending, type TefPendingMarker } from './tefPending'
