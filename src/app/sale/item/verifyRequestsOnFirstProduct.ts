import type { AppThunk } from '@/core'

/** Asks, after the first entry of a sale, for the seller, the customer's name and the CPF/CNPJ, one after the other. */
export function verifyRequestsOnFirstProduct(): AppThunk<Promise<void>> {
  throw new Error('verifyRequestsOnFirstProduct is not filled in yet')
}
