/*
 * Adds up what one payment method holds in a shift from its opening amounts, its movements and the
 * payments of its sales. The three sources are read in parallel, turned into one list of signed
 * amounts and summed: an opening of 100, a movement out of 30 and a payment of 10.50 give 80.50.
 */
import { db } from '@/helper/Database/database'
import { sumAmounts } from '@/payment/records/sumAmounts'
import type { CashierControlRecord } from '@/type/database'
import { readShiftPayments } from './readShiftPayments'

/** How much of a payment method can be taken out. Unlike the balance, it counts the sales of every operator. */
export async function getAvailableAmount(
  cashier: CashierControlRecord,
  idpaymentmethod: string,
  mergeSaleAndBudget: boolean,
): Promise<number> {
  const { idcashiercontrol } = cashier
  const [opening, movements, payments] = await Promise.all([
    db.cashiercontrolpaymentmethod.where({ idcashiercontrol, operation: 'open', idpaymentmethod }).toArray(),
    db.cashiercontrolmovement.where({ idcashiercontrol }).toArray(),
    readShiftPayments(cashier, {
      without: mergeSaleAndBudget ? ['sale-return'] : ['budget', 'sale-return'],
      ownOnly: false,
    }),
  ])
  // The opening rows are already limited to the method by their query; the other two lists are
  // not.
  const isOfMethod = (row: { idpaymentmethod: string }) => row.idpaymentmethod === idpaymentmethod
  const amounts = [
    ...opening.map(row => row.amount),
    ...movements.filter(isOfMethod).map(row => (row.movetype === 'in' ? row.amount : -row.amount)),
    ...payments.filter(isOfMethod).map(row => row.total_payment),
  ]
  return sumAmounts(amounts, amount => amount)
}
