/** The Portal's word on who pays on account, with cashback, or just in his own name. */

import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { Customer } from '@/type/SceneSale'
import { readCustomer } from './readCustomer'
import { CUSTOMER_LIMIT_MS } from './searchCustomers'

const LOOKUP_FAILURE = 'Houve uma falha ao consultar o cliente'

/** The customer of a CPF/CNPJ or a customer code, with his credit and his cashback. */
export async function fetchPayer(cpfcnpj: string): Promise<Customer> {
  const answer = await server.get('/customer/covenant', { cpfcnpj }, { timeout: CUSTOMER_LIMIT_MS })
  const customer = readCustomer(requireAnswer(answer, LOOKUP_FAILURE).data.customer)
  if (!customer) throw new Error(LOOKUP_FAILURE)
  return customer
}

/** Throws unless the Portal accepts the PIN. The error may carry the request, PIN included: never log or report it. */
export async function authorizeCovenant(cpfcnpj: string, pin: string): Promise<void> {
  requireAnswer(await server.post('/customer/covenant/authorize', { cpfcnpj, pin }, { timeout: CUSTOMER_LIMIT_MS }))
}
