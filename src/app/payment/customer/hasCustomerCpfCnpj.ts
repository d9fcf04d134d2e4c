import type { AppState } from '@/core/store'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'

/** The sale, or the customer chosen for it, has a CPF or CNPJ. */
export function hasCustomerCpfCnpj({ SceneSale }: Pick<AppState, 'SceneSale'>): boolean {
  const { customerCpfCnpj, selectedCustomer } = SceneSale
  return [customerCpfCnpj, selectedCustomer?.cpfcnpj].some(value => normalizeAlphanumeric(value ?? '') !== '')
}
