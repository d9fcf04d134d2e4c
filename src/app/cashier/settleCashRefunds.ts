/*
 * Records cash handed back to customers as outgoing movements of the open cashier.
 * settleCashRefunds gathers the refunds of a finished document and passes them one by one to
 * recordCashRefund, which finds the cashier and the cash method and writes the movement.
 */
import type { AppThunk } from '@/core'
import { db, runCriticalWrite } from '@/helper/Database'
import { getLoggedUser, getOpenCashierControl, trustedNow } from '@/helper/Function'
import type { DocumentRecord } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'

interface CashRefund {
  amount: number
  documentNumber: string | number | null | undefined
}

/** Books the cash that left the drawer with a finished return or with the rest of a voucher. */
export function settleCashRefunds(
  { returnType, exchangeVoucherCashRefundList }: SceneSaleState,
  document: DocumentRecord,
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // This setting is tested here alone; recordCashRefund does not look at it when called
    // directly.
    if (!getState().HelperSettings.cashier.active) return
    const refunds: CashRefund[] = []
    if (returnType === 'cash') {
      refunds.push({ amount: document.total_document, documentNumber: document.document_number })
    }
    // A cash return of 30 with one voucher rest of 5 gives two movements, 30 and 5, not one of 35.
    refunds.push(...(exchangeVoucherCashRefundList as unknown as CashRefund[]))
    for (const refund of refunds) await dispatch(recordCashRefund(refund))
  }
}

/** One movement out of the drawer, under the cash method; nothing while no cashier is open. */
export function recordCashRefund({ amount, documentNumber }: CashRefund): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    const cashier = await getOpenCashierControl(getState())
    const cash = await db.paymentmethod.filter(method => Number(method.active) === 1 && method.type === 'cash').first()
    // Written as a negation so that NaN or a missing amount is refused too, which `amount <= 0`
    // would let through.
    if (!cashier || !cash || !(amount > 0)) return
    const operator = getLoggedUser()
    const movement = {
      idcashiercontrolmovement: crypto.randomUUID(),
      created: trustedNow(),
      idcashiercontrol: cashier.idcashiercontrol,
      iduser: operator?.iduser ?? null,
      user_name: operator?.name ?? null,
      idpaymentmethod: cash.idpaymentmethod,
      paymentmethod_name: cash.name ?? '',
      operation: 'cash-refund',
      movetype: 'out' as const,
      amount,
      description: `Devolução doc. #${documentNumber}`,
    }
    await runCriticalWrite(() => db.cashiercontrolmovement.add(movement))
  }
}
