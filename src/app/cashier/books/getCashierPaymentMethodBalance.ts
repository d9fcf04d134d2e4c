/*
 * Works out from the local database what one payment method should hold in a shift, and how far
 * the stated closing amount is from it. Stated amounts and movements are found by the cashier's
 * id, while documents are found by their time and, with operator change on, by their operator. The
 * ids of the active documents then lead to the payments that make up the sales.
 */
import type { AppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { parseNumber } from '@/helper/Function/numbers'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import type { CashierControlRecord, DocumentRecord, PaymentMethodRecord } from '@/type/database'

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
  current: number
  /**
   * close minus current, so it is negative when less was stated at closing than expected.
   */
  difference: number
}

/**
 * Rounding the sum removes binary remainders: 0.1 + 0.2 gives 0.3. An empty list gives 0.
 */
const sumAmounts = (rows: { amount: number }[]) => roundCents(rows.reduce((sum, row) => sum + row.amount, 0))
const roundCents = (value: number) => Math.round(value * 100) / 100

/** The open cashier by the stored settings: with operator change on, that of the logged operator. */
export function getOpenCashierByStoredSettings(): Promise<CashierControlRecord | null> {
  // Only HelperSettings is filled in, so the cast holds as long as getOpenCashierControl reads
  // nothing else of the state.
  return getOpenCashierControl({ HelperSettings: getLocalSettings() } as AppState)
}

/** The documents of a shift whose payments belong to the cashier. */
async function listCountedDocuments(
  cashier: CashierControlRecord,
  mergeAllOperations: boolean,
  status: string | null,
): Promise<DocumentRecord[]> {
  const ownOnly = getLocalSettings().cashier?.enableOperatorChange === true
  const sinceOpening = db.document.where('created').aboveOrEqual(cashier.opened)
  const documents = await sinceOpening.toArray()
  // The shift is half open: a document created exactly at opened counts, one created exactly at
  // closed does not. Without a closing time there is no upper bound.
  return documents.filter(
    document =>
      (!cashier.closed || document.created < cashier.closed) &&
      (!ownOnly || document.iduser === cashier.iduser) &&
      (status === null || document.status === status) &&
      (mergeAllOperations || document.operation === 'sale' || document.operation === 'service'),
  )
}

export async function getCashierPaymentMethodBalance(
  paymentMethod: Pick<PaymentMethodRecord, 'idpaymentmethod'>,
  cashier: CashierControlRecord | null = null,
  mergeAllOperations = false,
  status: string | null = null,
): Promise<CashierPaymentMethodBalance | null> {
  // A cashier that is passed in may be closed; the stored settings are asked only when none is
  // given.
  const shift = cashier ?? (await getOpenCashierByStoredSettings())
  if (!shift) return null
  const { idpaymentmethod } = paymentMethod
  const { idcashiercontrol } = shift

  const stated = await db.cashiercontrolpaymentmethod.where({ idcashiercontrol }).toArray()
  const amountsStated = (operation: string) =>
    sumAmounts(stated.filter(row => row.operation === operation && row.idpaymentmethod === idpaymentmethod))
  const movements = await db.cashiercontrolmovement.where({ idcashiercontrol }).toArray()
  const moved = (operation: string) =>
    sumAmounts(movements.filter(row => row.operation === operation && row.idpaymentmethod === idpaymentmethod))

  const documents = await listCountedDocuments(shift, mergeAllOperations, status)
  // Money comes from active documents alone, whatever status was asked for, so passing any other
  // status leaves sale at 0.
  const activeIds = documents.filter(document => document.status === 'active').map(document => document.iddocument)
  const payments = await db.documentpayment.where('iddocument').anyOf(activeIds).toArray()

  const balance = {
    open: amountsStated('open'),
    close: amountsStated('close'),
    income: moved('income'),
    expense: moved('expense'),
    reinforcement: moved('reinforcement'),
    bleed: moved('bleed'),
    cashRefund: moved('cash-refund'),
    sale: sumAmounts(
      payments
        .filter(payment => payment.idpaymentmethod === idpaymentmethod)
        .map(payment => ({ amount: parseNumber(payment.total_payment) ?? 0 })),
    ),
  }
  // close stays out of this sum. An opening of 100, sales of 10.50 and a bleed of 30 give 80.50.
  const current = roundCents(
    balance.open +
      balance.sale +
      balance.income +
      balance.reinforcement -
      balance.expense -
      balance.bleed -
      balance.cashRefund,
  )
  // Before a closing amount is stated, close is 0 and the difference is simply current with its
  // sign turned.
  return { ...balance, current, difference: roundCents(balance.close - current) }
}
