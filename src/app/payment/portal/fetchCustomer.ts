import { server } from '@/sync/client/PortalClient'
import type { Customer } from '@/type/SceneSale'
import { readCustomer } from './readCustomer'

/** A coupon on its way to the printer waits for the answer. */
const LIMIT_MS = 10_000

/** Null when the Portal does not know the customer. */
export async function fetchCustomer(idcustomer: string): Promise<Customer | null> {
  const answer = await server.get('/customer', { idcustomer }, { timeout: LIMIT_MS })
  return answer === true ? null : readCustomer(answer.data?.customer)
}
