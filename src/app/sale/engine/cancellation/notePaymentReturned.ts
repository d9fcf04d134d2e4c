import { db } from '@/helper/Database/database'
import { isActive } from '@/payment/records/documentKinds'
import { SYNCHRONIZATION_SENT, SYNCHRONIZATION_WAITING } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'

/** Notes on a stored payment that its customer has the money back: it is not reversed again, and pays no later sale. */
export async function notePaymentReturned({
  iddocumentpayment,
  iddocument,
}: Pick<SalePayment, 'iddocumentpayment' | 'iddocument'>): Promise<void> {
  if (!iddocumentpayment) return
  await db.documentpayment.update(iddocumentpayment, { tef_reversal: 'done' })
  // The Portal goes on counting what paid a budget, such as a voucher, until it gets the budget without it.
  const budget = iddocument ? await db.document.get(iddocument) : undefined
  if (budget?.operation !== 'budget' || !isActive(budget)) return
  if (budget.synchronization !== SYNCHRONIZATION_SENT) return
  await db.document.update(budget.iddocument, { synchronization: SYNCHRONIZATION_WAITING })
}
