import type { PaymentMethodRecord } from './database'

/** A payment method with the amount stated for it; null while the operator has not informed one. */
export interface CashierRow extends PaymentMethodRecord {
  value: number | null
  /** The text typed so far, when the value was typed key by key. */
  valueRaw?: string
  /** The stored closing row under correction. */
  idcashiercontrolpaymentmethod?: string
}
