import { db } from '@/helper/Database/database'
import { readPaymentsOnOtherPreSales } from '@/order/portal/readPaymentsOnOtherPreSales'
import { SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING } from '@/type/database'
import type { CustomerOrder } from '@/type/orders'
import type { SalePayment } from '@/type/SalePayment'
import type { SceneSaleState } from '@/type/SceneSale'

/**
 * Throws in words when the order's deposit has paid a sale that the Portal has not received, or a part of a comanda: it
 * would hand the same money out again. The sale on screen, with an interrupted try of it, does not count.
 */
export async function requireUnspentDeposit(
  { idcustomerorder, code }: CustomerOrder,
  sale: SceneSaleState,
  saleAttemptId: string | null = null,
): Promise<void> {
  const isDeposit = ({ id_customer_order }: SalePayment) => id_customer_order === idcustomerorder
  if ((await readPaymentsOnOtherPreSales(sale, isDeposit)).length > 0) {
    throw new Error(`O sinal da encomenda ${code} já paga parte de uma conta em aberto.`)
  }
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
