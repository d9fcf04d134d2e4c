/**
 * A deposit exists twice: as a movement of the cashier and as the order's balance at the Portal. The movement is written
 * first, and its id is the `reference` under which the Portal counts the money once, by whichever way it hears of it.
 */

import { buildCashierMovement, type CashierMovement } from '@/cashier/books/buildCashierMovement'
import { findCashPaymentMethod } from '@/cashier/books/paymentMethods'
import type { AppState } from '@/core/store'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import type { CashierControlMovementRecord, CashierControlRecord, PaymentMethodRecord } from '@/type/database'

/** Null while the cashier control is off; throws while it is on and no cashier is open. */
export async function requireOpenCashierForDeposit(state: AppState): Promise<CashierControlRecord | null> {
  if (!state.HelperSettings.cashier.active) return null
  const cashier = await getOpenCashierControl(state)
  if (!cashier) throw new Error('Não há caixa aberto. Abra o caixa antes de receber ou devolver o sinal.')
  return cashier
}

export async function requireCashMethod(toRefund: string): Promise<PaymentMethodRecord> {
  const method = await findCashPaymentMethod()
  if (!method) throw new Error(`Não há forma de pagamento em dinheiro ativa para devolver ${toRefund}.`)
  return method
}

export async function addCustomerOrderMovement(
  cashier: CashierControlRecord,
  movement: CashierMovement,
): Promise<CashierControlMovementRecord> {
  const record = buildCashierMovement(cashier, movement)
  await runCriticalWrite(() => db.cashiercontrolmovement.add(record))
  return record
}

export async function deleteCashierMovement(idcashiercontrolmovement: string): Promise<void> {
  await runCriticalWrite(() => db.cashiercontrolmovement.delete(idcashiercontrolmovement))
}

/** The refund of a cancellation whose answer never came. */
export function findDepositRefundMovement(idcustomerorder: string) {
  return db.cashiercontrolmovement
    .where({ operation: 'cash-refund' })
    .filter(movement => movement.idcustomerorder === idcustomerorder)
    .first()
}
