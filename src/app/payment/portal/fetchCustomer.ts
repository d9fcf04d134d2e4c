import { server } from '@/sync/client/PortalClient'

/** A customer as the store's back office keeps him. */
export interface CustomerRecord {
  idcustomer: string
  name?: string | null
  phone?: string | null
  phone2?: string | null
  neighborhood?: string | null
  address?: string | null
  addressnumber?: string | null
  addresscomplement?: string | null
  addressreference?: string | null
}

/** A coupon on its way to the printer waits for the answer. */
const LIMIT_MS = 10_000

/** Null when the Portal does not know the customer. */
export async function fetchCustomer(idcustomer: string): Promise<CustomerRecord | null> {
  const answer = await server.get<{ customer?: CustomerRecord | null }>(
    '/customer',
    { idcustomer },
    { timeout: LIMIT_MS },
  )
  return answer === true ? null : (answer.data.customer ?? null)
}
