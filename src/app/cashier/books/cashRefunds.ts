import type { AppState, AppThunk } from '@/core/store'
import { openCashDrawer, paymentMethodOpensDrawer } from '@/device/print/openCashDrawer'
import { db } from '@/helper/Database/database'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { sha256Hex } from '@/helper/Function/digests'
import type { CashierControlMovementRecord, CashierControlRecord, DocumentRecord } from '@/type/database'
import { buildCashierMovement } from './buildCashierMovement'
import { findCashPaymentMethod } from './paymentMethods'
import { printMovementReceiptSafely } from './printCashierMovementReceipt'

/**
 * The same refund always has the same identity: no restart books it twice, and the cancellation of its document finds it,
 * though the tax office may have given that another number since.
 */
export function getRefundId(iddocument: string, index = 0): string {
  return sha256Hex(`${iddocument} ${index}`).replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*/, '$1-$2-4$3-8$4-$5')
}

/** Cash that a customer gets back. */
export interface CashRefund {
  /** The id of its movement. */
  id: string
  amount: number
  description: string
}

export const describeRefund = (documentNumber: DocumentRecord['document_number']) =>
  documentNumber ? `Devolução doc. #${documentNumber}` : 'Devolução em dinheiro'

/** The record of a refund; null while no cashier is open or the store takes no cash. */
export async function buildCashRefund(
  state: Pick<AppState, 'HelperSettings'>,
  { id, amount, description }: CashRefund,
): Promise<CashierControlMovementRecord | null> {
  const [cashier, paymentMethod] = await Promise.all([getOpenCashierControl(state), findCashPaymentMethod()])
  if (!cashier || !paymentMethod) return null
  const refund = buildCashierMovement(cashier, { operation: 'cash-refund', paymentMethod, amount, description })
  return { ...refund, idcashiercontrolmovement: id }
}

/**
 * The money of a cancelled cash return, on its way back into the drawer; null when none was paid out in this cashier. The
 * cancellation stores it together with the document.
 */
export async function buildCashRefundReversal(
  {
    iddocument,
    document_number,
    total_document,
  }: Pick<DocumentRecord, 'iddocument' | 'document_number' | 'total_document'>,
  { idcashiercontrol }: Pick<CashierControlRecord, 'idcashiercontrol'>,
): Promise<CashierControlMovementRecord | null> {
  const description = describeRefund(document_number)
  const movements = await db.cashiercontrolmovement.where({ idcashiercontrol }).sortBy('created')
  const refund =
    movements.find(movement => movement.idcashiercontrolmovement === getRefundId(iddocument)) ??
    movements.findLast(
      movement =>
        movement.operation === 'cash-refund' &&
        movement.description === description &&
        Number(movement.amount) === Number(total_document),
    )
  if (!refund) return null
  const { idpaymentmethod, paymentmethod_name, amount, description: booked } = refund
  return buildCashierMovement(
    { idcashiercontrol },
    {
      operation: 'reinforcement',
      paymentMethod: { idpaymentmethod, name: paymentmethod_name },
      amount,
      // Under the number that the refund was booked with: the closing lists both movements.
      description: `Estorno ${String(booked).replace('Devolução', 'devolução')}`,
    },
  )
}

/** Opens the drawer for a movement that is on record, and prints its receipt. Never throws: the record stands. */
export function handOverCash({
  idcashiercontrolmovement,
  idpaymentmethod,
}: CashierControlMovementRecord): AppThunk<Promise<void>> {
  return async dispatch => {
    const method = await db.paymentmethod.get(idpaymentmethod).catch(() => null)
    if (paymentMethodOpensDrawer(method, true)) await dispatch(openCashDrawer())
    await dispatch(printMovementReceiptSafely(idcashiercontrolmovement))
  }
}
