import { db } from '@/helper/Database/database'
import { SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING } from '@/type/database'
import type { CustomerOrder } from '@/type/orders'

/**
 * Throws in words when the order's deposit has paid a sale that the Portal has not received: it would hand the same money
 * out again. An interrupted try of the sale itself does not count.
 */
export async function requireUnspentDeposit(
  { idcustomerorder, code }: CustomerOrder,
  saleAttemptId: string | null = null,
): Promise<void> {
  const spent = await db.document
    .where('synchronization')
    .anyOf(SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING)
    .filter(
      document =>
        document.id_customer_order === idcustomerorder &&
        document.status !== 'cancelled' &&
        !(saleAttemptId && document.sale_attempt_id === saleAttemptId),
    )
    .first()
  if (!spent) return
  throw new Error(
    `O sinal da encomenda ${code} já foi usado neste caixa e a venda ainda não foi enviada ao Portal. Aguarde a sincronização.`,
  )
}
