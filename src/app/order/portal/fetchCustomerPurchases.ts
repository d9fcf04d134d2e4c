/*
 * Asks the Portal for a customer's last purchases and checks the answer against the shapes below
 * before anything is handed on. A purchase with null or absent items gets an empty list, but the
 * list of purchases itself has no default.
 */
import * as v from 'valibot'
import { Amount, OptionalText, read, Text } from '@/sync/client/answerShapes'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'
import type { CustomerPurchase } from '@/type/orders'
import { ONE_SHORT_ATTEMPT } from './preSaleCalls'

const ItemShape = v.object({
  idproduct: OptionalText,
  productreference: OptionalText,
  productname: OptionalText,
  quantity: Amount,
  unit: OptionalText,
  price: Amount,
})
const PurchaseShape = v.object({
  iddocument: Text,
  realizeddate: OptionalText,
  totaldocument: Amount,
  items: v.nullish(v.array(ItemShape), () => []),
})

/** What the customer last bought at this store, in the Portal's order. */
export async function fetchCustomerPurchases(idcustomer: string): Promise<CustomerPurchase[]> {
  // ONE_SHORT_ATTEMPT is the same request setting that the presale list uses.
  const { data } = requireAnswer(await server.get('/customer/last-purchases', { idcustomer }, ONE_SHORT_ATTEMPT))
  return read(v.array(PurchaseShape), data.purchases)
}
