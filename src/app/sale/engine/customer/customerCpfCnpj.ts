import type { AppThunk } from '@/core'

export function confirmCustomerCpfCnpj(_text: string, _done?: () => void): AppThunk<Promise<void>> {
  throw new Error('confirmCustomerCpfCnpj is not filled in yet')
}

export function skipCustomerCpfCnpj(_text: string): AppThunk<Promise<void>> {
  throw new Error('skipCustomerCpfCnpj is not filled in yet')
}

export function clearNfeModelWithoutCustomer(): AppThunk<void> {
  throw new Error('clearNfeModelWithoutCustomer is not filled in yet')
}
