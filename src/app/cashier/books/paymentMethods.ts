import { db } from '@/helper/Database/database'
import type { PaymentMethodRecord } from '@/type/database'

/** The steps of the cashier in which a payment method may take part. */
export type CashierFlag = 'cashieropen' | 'cashierclose' | 'cashierincome' | 'cashierexpense'

/** Every payment method, in use or not, in the store's order. */
export async function listPaymentMethodsInOrder(): Promise<PaymentMethodRecord[]> {
  const methods = await db.paymentmethod.toArray()
  return methods.sort((a, b) => Number(a.sequence ?? 0) - Number(b.sequence ?? 0))
}

const isInUse = ({ active }: PaymentMethodRecord) => Number(active) === 1

/** The methods in use, in the store's order; with a flag, only those that take part in that step. */
export async function listActivePaymentMethods(flag?: CashierFlag): Promise<PaymentMethodRecord[]> {
  const methods = await listPaymentMethodsInOrder()
  return methods.filter(method => isInUse(method) && (!flag || Number(method[flag]) === 1))
}

/** The methods that a closing counts. One that the store withdrew during the shift is among them if it was paid with. */
export async function listCountedPaymentMethods(
  wasPaidWith: (method: PaymentMethodRecord) => boolean,
): Promise<PaymentMethodRecord[]> {
  const methods = await listPaymentMethodsInOrder()
  return methods.filter(method => Number(method.cashierclose) === 1 && (isInUse(method) || wasPaidWith(method)))
}

/** The method under which cash is paid out: the first in use of type "cash". */
export async function findCashPaymentMethod(): Promise<PaymentMethodRecord | null> {
  return (await listActivePaymentMethods()).find(method => method.type === 'cash') ?? null
}
