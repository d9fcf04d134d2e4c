import { normalizeAlphanumeric } from '@/helper/Function/identifiers'
import { type PortalOptions, server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { Customer } from '@/type/SceneSale'
import { readCustomer } from './readCustomer'

/** The longest that somebody at the counter waits for a customer's record. */
export const CUSTOMER_LIMIT_MS = 8000

const INVALID_ANSWER = 'Resposta inválida da consulta de clientes'

/** The customers of a CPF/CNPJ, or those that a text finds: part of a name, a telephone, a code. */
export async function searchCustomers(
  question: { cpfcnpj: string } | { name: string },
  options: PortalOptions = {},
): Promise<Customer[]> {
  const fields = 'cpfcnpj' in question ? { cpfcnpj: normalizeAlphanumeric(question.cpfcnpj) } : question
  const answer = await server.get('/customer/search', fields, { timeout: CUSTOMER_LIMIT_MS, ...options })
  const { customer: records } = requireAnswer(answer, INVALID_ANSWER).data
  if (!Array.isArray(records)) throw new Error(INVALID_ANSWER)
  const customers = records.map(readCustomer)
  if (!customers.every(customer => customer !== null)) throw new Error(INVALID_ANSWER)
  return customers
}
