/** Steps of the payment that other files of this folder take over one by one; until then each says that it is missing. */

import type { AppThunk } from '@/core'

const missing = (step: string): AppThunk<Promise<void>> => {
  throw new Error(`${step} is not built yet`)
}

export const selectPaymentMethod = (_index?: number | null) => missing('selectPaymentMethod')
export const confirmPaymentValue = (_done?: () => unknown) => missing('confirmPaymentValue')
export const confirmPaymentInstallments = (_done?: () => unknown) => missing('confirmPaymentInstallments')
export const cancelPayment = (_index: number) => missing('cancelPayment')
export const payWithExchangeVoucherDocument = (_number: string) => missing('payWithExchangeVoucherDocument')
export const finalizeSale = (_options?: object) => missing('finalizeSale')
export const nextFinalizeStatusEvent = () => missing('nextFinalizeStatusEvent')
export const finishSaleEarly = () => missing('finishSaleEarly')
