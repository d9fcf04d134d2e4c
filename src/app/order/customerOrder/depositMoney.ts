/**
 * A deposit exists twice: as a movement of the cashier and as the order's balance at the Portal. The movement is written
 * first, and its id is the `reference` under which the Portal counts the money once, by whichever way it hears of it.
 */

import { buildCashierMovement, type CashierMovement } from '@/cashier/books/buildCashierMovement'
import { describeUncoveredRefund } from '@/cashier/books/cashRefunds'
import { findCashPaymentMethod } from '@/cashier/books/paymentMethods'
import { flushStorage } from '@/core/flushStorage'
import { storage } from '@/core/storage'
import type { AppState } from '@/core/store'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { parseJsonObject } from '@/helper/Function/json'
import type { CashierControlMovementRecord, CashierControlRecord, PaymentMethodRecord } from '@/type/database'

const UNCONFIRMED_REFERENCES = 'unconfirmedCustomerOrderReferences'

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

/** Throws when the drawer does not hold what the customer would get back. */
export async function requireCashInDrawer(state: AppState, amount: number): Promise<void> {
  const shortage = await describeUncoveredRefund(state, amount)
  if (shortage) throw new Error(`${shortage} Faça um reforço antes.`)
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

const readReferences = () => parseJsonObject(storage.getItem(UNCONFIRMED_REFERENCES)) ?? {}

/** Where no movement carries the reference, it is stored under the request's name, so that a repeat sends the same one. */
export async function keepReference(request: string): Promise<string> {
  const references = readReferences()
  const reference = String(references[request] ?? crypto.randomUUID())
  storage.setItem(UNCONFIRMED_REFERENCES, JSON.stringify({ ...references, [request]: reference }))
  await flushStorage()
  return reference
}

/** Whether such a request was sent before, and never confirmed. */
export const isReferenceKept = (request: string) => Boolean(readReferences()[request])

/** The Portal confirmed: an equal request from now on is a new one. */
export function forgetReference(request: string): void {
  const { [request]: kept, ...others } = readReferences()
  if (kept) storage.setItem(UNCONFIRMED_REFERENCES, JSON.stringify(others))
}
