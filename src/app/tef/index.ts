/** Card and Pix payments through the terminal's clients. */

export {
  finalizeSiTefPendingTransactions,
  isPayGoLastTransactionFinished,
  type TefConfirmationFilter,
} from './pendingTransactions'
