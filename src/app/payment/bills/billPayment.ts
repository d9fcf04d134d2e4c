/**
 * A payment of bills is written down before the Portal hears of it, and crossed out in the write that books it in the
 * cashier. One that is still there after a failure or a power cut may have been settled: the Portal is asked first.
 */

import { buildCashierMovement } from '@/cashier/books/buildCashierMovement'
import type { AppState } from '@/core/store'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import type { TefCardResult } from '@/tef/TefCardResult'
import type { CustomerBills } from '@/type/customerBills'
import type { PaymentMethodRecord } from '@/type/database'

export interface BillPayment {
  /** With what the customer owed before. */
  bills: Omit<CustomerBills, 'installments'>
  method: PaymentMethodRecord
  /** What pays the bills: the amount received without the change. */
  amount: number
  change: number
  tef: TefCardResult | null
  /** What is known of the payment at the Portal. */
  outcome: 'unsettled' | 'unknown' | 'settled'
  /** The payment is taken up again later, when somebody else may stand at the counter. */
  isResumed?: boolean
}

const KEY = 'openBillPayment'
const LONGEST_SHOWN_ID = 10

export async function findOpenBillPayment(): Promise<BillPayment | undefined> {
  return (await db.meta.get(KEY))?.value as BillPayment | undefined
}

export async function keepBillPayment(payment: BillPayment): Promise<void> {
  await runCriticalWrite(() => db.meta.put({ key: KEY, value: payment }))
}

export async function forgetBillPayment(): Promise<void> {
  await runCriticalWrite(() => db.meta.delete(KEY))
}

/** Books the income in the open cashier, where there is one, and ends the payment. */
export async function bookBillPayment(state: AppState, { bills, method, amount }: BillPayment): Promise<void> {
  const cashier = state.HelperSettings.cashier.active ? await getOpenCashierControl(state) : null
  const who =
    bills.idcustomer.length > LONGEST_SHOWN_ID ? bills.customercpfcnpj || bills.customername : bills.idcustomer
  const income =
    cashier &&
    buildCashierMovement(cashier, {
      operation: 'income',
      paymentMethod: { idpaymentmethod: method.idpaymentmethod, name: method.name ?? '' },
      amount,
      description: `Recebimento de cliente: ${who}`,
    })
  await runCriticalWrite(() =>
    db.transaction('rw', db.meta, db.cashiercontrolmovement, async () => {
      if (income) await db.cashiercontrolmovement.add(income)
      await db.meta.delete(KEY)
    }),
  )
}
