/*
 * Calling one of these functions throws at once, before there is a thunk to dispatch, so the
 * caller meets an exception and not a rejected promise.
 */
import type { AppThunk } from '@/core'
import type { SaleStatus } from '@/type/sale'

export function chooseExchangeVoucherReturn(): AppThunk<Promise<void>> {
  throw new Error('chooseExchangeVoucherReturn is not filled in yet')
}

export function chooseCashReturn(): AppThunk<Promise<void>> {
  throw new Error('chooseCashReturn is not filled in yet')
}

export function askReturnCustomerCpfCnpj(_nextSaleStatus?: SaleStatus): AppThunk<Promise<void>> {
  throw new Error('askReturnCustomerCpfCnpj is not filled in yet')
}
