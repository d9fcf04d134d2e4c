import type { PaymentMethodRecord } from './database'

/** A payment method with the amount stated for it; null while the operator has not informed one. */
export interface CashierRow extends PaymentMethodRecord {
  value: number | null
  /** The text typed so far, when the value was typed key by key. */
  valueRaw?: string
  /** The stored closing row under correction. */
  idcashiercontrolpaymentmethod?: string
}

/**
 * - `taken`: the drawer has it, the total does not: the order is open, or was finished in another cashier.
 * - `counted`: the total has it, but another cashier took it.
 * - `paid-back`: the customer got it out of this drawer, but another cashier took it.
 */
export type OrderMoneyReason = 'taken' | 'counted' | 'paid-back'

/** Paid on an order in one cashier and counted or paid back in another: the closing's total and its drawer differ by it. */
export interface OrderMoney {
  idpaymentmethod: string
  amount: number
  /** "Comanda 12" */
  name: string
  reason: OrderMoneyReason
}
