/** The list of the cashier's movements; nothing opens it yet. */
export function CashierHistoryDialog() {
  return null
}
