import type { AppDispatch, AppState } from '@/core/store'
import type { PaymentMethodRecord } from '@/type/database'
import type { TefCardResult } from './TefCardResult'

export interface TefCharge {
  method: PaymentMethodRecord
  value: number
  installments: number
  /** Writes the approval to the disk. A client that confirms a charge by itself calls this before, and waits for it. */
  onApproved(result: TefCardResult): Promise<void>
}

/** A payment of the open sale or of a stored document; the two name amount and type differently. */
export interface ReversedPayment extends TefCardResult {
  total_payment?: number | null
  value?: number
  paymentmethod_type?: string | null
  type?: string | null
  installments?: number | null
  acquirer?: string | null
}

export const getReversedValue = (payment: ReversedPayment) => Number(payment.total_payment ?? payment.value ?? 0)
export const getReversedType = (payment: ReversedPayment) => payment.paymentmethod_type ?? payment.type ?? ''

export interface TefReceipts {
  printList?: unknown[]
  customer_print?: string | null
  store_print?: string | null
}

/** What the terminal asks of the client of any TEF model. */
export interface TefClient {
  charge(state: AppState, dispatch: AppDispatch, charge: TefCharge): Promise<TefCardResult | undefined>
  reverse(state: AppState, dispatch: AppDispatch, payment: ReversedPayment): Promise<TefReceipts | undefined>
  /** True when the operator left the menu without doing anything. */
  openMenu(state: AppState, dispatch: AppDispatch): Promise<TefReceipts | true | undefined>
}
