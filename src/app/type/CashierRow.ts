import type { PaymentMethodRecord } from './database'

/** A payment method with the amount stated for it; null while the operator has not informed one. */
export interface CashierRow extends PaymentMethodRecord {
  value: number | null
  /** The text typed so far, when the value was typed key by key. */
  valueRaw?: string
  /** The stored closing row under correction. */
  idcashiercontrolpaymentmethod?: string
}

/** Paid on an order that another cashier finishes, or that is still open: the closing's total and its drawer differ by it. */
export interface OrderMoney {
  idpaymentmethod: string
  amount: number
  /** "Comanda 12" */
  name: string
  /** The drawer has it and the total does not; else the other way round. */
  isInDrawer: boolean
}
