import type { AppThunk } from '@/core'
import type { PaymentMethodRecord } from '@/type/database'
import type { PaymentMethodAdjustment, SaleProduct } from '@/type/SceneSale'

/** Works out the discount or surcharge of the chosen method and puts it on the lines. */
export function computePaymentMethodAdjustment(_paymentMethod: PaymentMethodRecord): AppThunk<Promise<void>> {
  throw new Error('computePaymentMethodAdjustment is not filled in yet')
}

/** Holds an adjustment, with its text in the summary in place of `previousLine`. */
export function setPaymentMethodAdjustment(
  _adjustment: PaymentMethodAdjustment,
  _previousLine: string | null = null,
): AppThunk<Promise<void>> {
  throw new Error('setPaymentMethodAdjustment is not filled in yet')
}

export function clearPaymentMethodAdjustment(): AppThunk<Promise<void>> {
  throw new Error('clearPaymentMethodAdjustment is not filled in yet')
}

export interface SpreadAdjustments {
  productList: SaleProduct[]
  /** In cents. */
  discountApplied: number
  surchargeApplied: number
}

/** Spreads the adjustments of all payments, and the one given, over the lines. */
export function spreadPaymentMethodAdjustments(
  _adjustment: PaymentMethodAdjustment | null,
): AppThunk<Promise<SpreadAdjustments>> {
  throw new Error('spreadPaymentMethodAdjustments is not filled in yet')
}

/** The text of an adjustment in the promotion summary. */
export function describePaymentMethodAdjustment(
  _adjustment: Pick<PaymentMethodAdjustment, 'type' | 'rate' | 'cents' | 'name'>,
): string {
  throw new Error('describePaymentMethodAdjustment is not filled in yet')
}
