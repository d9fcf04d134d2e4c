import { db } from '@/helper/Database/database'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { roundDecimals } from '@/helper/Function/numbers'
import { sumAmounts } from '@/payment/records/sumAmounts'
import type { CashierControlRecord } from '@/type/database'
import type { StoredSettings } from '@/type/HelperSettings'
import { readCountedPayments } from './readShiftPayments'

/** What a payment method should hold in a cashier, and how it came about. Amounts in reais. */
export interface CashierPaymentMethodBalance {
  open: number
  close: number
  income: number
  expense: number
  reinforcement: number
  bleed: number
  cashRefund: number
  sale: number
  /** How many payments make up `sale`. */
  saleCount: number
  current: number
  difference: number
}

/** Gives the balance of any payment method; all zeros for one that nothing was booked under. */
export type CashierBalances = (method: { idpaymentmethod: string }) => CashierPaymentMethodBalance

/** The one calculation of a cashier: the closing, its report, the movement wizard and the bleed limit all read from it. */
export async function readCashierBalances(
  cashier: CashierControlRecord,
  settings: StoredSettings['cashier'],
): Promise<CashierBalances> {
  const { idcashiercontrol } = cashier
  const [stated, movements, payments] = await Promise.all([
    db.cashiercontrolpaymentmethod.where({ idcashiercontrol }).toArray(),
    db.cashiercontrolmovement.where({ idcashiercontrol }).toArray(),
    readCountedPayments(cashier, settings),
  ])
  const booked = [...stated, ...movements]

  return ({ idpaymentmethod }) => {
    const sumBooked = (operation: string) =>
      sumAmounts(
        booked.filter(row => row.idpaymentmethod === idpaymentmethod && row.operation === operation),
        row => row.amount,
      )
    const paid = payments.filter(payment => payment.idpaymentmethod === idpaymentmethod)
    const sums = {
      open: sumBooked('open'),
      close: sumBooked('close'),
      income: sumBooked('income'),
      expense: sumBooked('expense'),
      reinforcement: sumBooked('reinforcement'),
      bleed: sumBooked('bleed'),
      cashRefund: sumBooked('cash-refund'),
      sale: sumAmounts(paid, payment => payment.total_payment),
    }
    const received = sums.open + sums.sale + sums.income + sums.reinforcement
    const current = roundDecimals(received - sums.expense - sums.bleed - sums.cashRefund, 2)
    return {
      ...sums,
      saleCount: paid.length,
      current,
      difference: roundDecimals(sums.close - current, 2),
    }
  }
}

/** The balances of the open cashier; null while none is open. */
export async function readOpenCashierBalances(settings: StoredSettings): Promise<CashierBalances | null> {
  const cashier = await getOpenCashierControl({ HelperSettings: settings })
  return cashier && readCashierBalances(cashier, settings.cashier)
}
