import { readUncountedPayments } from '@/payment/records/readUncountedPayments'
import type { CustomerOrder } from '@/type/orders'
import type { SceneSaleState } from '@/type/SceneSale'

/** Throws in words when the order's deposit has paid something that the Portal does not know of: it would hand it out again. */
export async function requireUnspentDeposit(
  { idcustomerorder, code }: CustomerOrder,
  sale: SceneSaleState,
): Promise<void> {
  const spent = await readUncountedPayments(sale, payment => payment.id_customer_order === idcustomerorder)
  if (spent.length === 0) return
  throw new Error(`O sinal da encomenda ${code} já foi usado neste caixa, em uma conta que ainda não chegou ao Portal.`)
}
