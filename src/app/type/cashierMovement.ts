/** Whether money enters the drawer or leaves it. */
export const CASHIER_MOVEMENT_TYPE = { IN: 'in', OUT: 'out' } as const
export type CashierMovementType = (typeof CASHIER_MOVEMENT_TYPE)[keyof typeof CASHIER_MOVEMENT_TYPE]

/** Why it does. */
export const CASHIER_MOVEMENT_OPERATION = {
  BLEED: 'bleed',
  REINFORCEMENT: 'reinforcement',
  EXPENSE: 'expense',
  INCOME: 'income',
  CASH_REFUND: 'cash-refund',
} as const
export type CashierMovementOperation = (typeof CASHIER_MOVEMENT_OPERATION)[keyof typeof CASHIER_MOVEMENT_OPERATION]

/** What the operator records by hand; cash refunds come from sales. */
export type ManualMovementOperation = Exclude<CashierMovementOperation, 'cash-refund'>

/** What the movement wizard asks first, in this order; the questions after these depend on the answers. */
export const FIRST_MOVEMENT_STEPS = ['moveType', 'operation', 'paymentMethod', 'amount'] as const

export const CASHIER_MOVEMENT_LABELS: Record<ManualMovementOperation, string> = {
  bleed: 'sangria',
  reinforcement: 'reforço de caixa',
  income: 'recebimento de conta',
  expense: 'pagamento de conta',
}
