import { db } from '@/helper/Database/database'
import type { SalePayment } from '@/type/SalePayment'

/** Notes on a stored payment that its customer has the money back: it is not reversed again, and pays no later sale. */
export async function notePaymentReturned({
  iddocumentpayment,
}: Pick<SalePayment, 'iddocumentpayment'>): Promise<void> {
  if (iddocumentpayment) await db.documentpayment.update(iddocumentpayment, { tef_reversal: 'done' })
}
