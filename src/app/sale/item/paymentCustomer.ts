/*
 * Both functions throw as soon as they are called, before there is a thunk to dispatch.
 */
import type { AppThunk } from '@/core'

export function reusePaymentCustomerCpfCnpj(): AppThunk<Promise<void>> {
  throw new Error('reusePaymentCustomerCpfCnpj is not filled in yet')
}

export function askPaymentCustomerCpfCnpj(): AppThunk<void> {
  throw new Error('askPaymentCustomerCpfCnpj is not filled in yet')
}
