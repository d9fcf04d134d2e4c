import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { openCashDrawer, paymentMethodOpensDrawer } from '@/device/print/openCashDrawer'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import type { CashierControlMovementRecord, CashierControlRecord, DocumentRecord } from '@/type/database'
import { printCashierMovementReceipt } from './printCashierMovementReceipt'

/** How a refund is found again when its document is cancelled. */
const describeRefund = (documentNumber: DocumentRecord['document_number']) =>
  documentNumber ? `Devolução doc. #${documentNumber}` : 'Devolução em dinheiro'

type Movement = Omit<CashierControlMovementRecord, 'idcashiercontrolmovement' | 'created' | 'iduser' | 'user_name'>

function buildMovement(fields: Movement): CashierControlMovementRecord {
  const operator = getLoggedUser()
  return {
    idcashiercontrolmovement: crypto.randomUUID(),
    created: trustedNow(),
    iduser: operator?.iduser ?? null,
    user_name: operator?.name ?? null,
    ...fields,
  }
}

/** Books cash that a customer got back. Null, and nothing is booked, while no cashier is open or the store takes no cash. */
export function recordCashRefund(
  amount: number,
  documentNumber: DocumentRecord['document_number'],
): AppThunk<Promise<CashierControlMovementRecord | null>> {
  return async (dispatch, getState) => {
    const cashier = await getOpenCashierControl(getState())
    const methods = await db.paymentmethod.where({ active: 1 }).sortBy('sequence')
    const cash = methods.find(method => method.type === 'cash')
    if (!cashier || !cash) return null
    const refund = buildMovement({
      idcashiercontrol: cashier.idcashiercontrol,
      idpaymentmethod: cash.idpaymentmethod,
      paymentmethod_name: cash.name,
      operation: 'cash-refund',
      movetype: 'out',
      amount,
      description: describeRefund(documentNumber),
    })
    await runCriticalWrite(() => db.cashiercontrolmovement.add(refund))
    void dispatch(handOverCash(refund))
    return refund
  }
}

/**
 * The money of a cancelled cash return, on its way back into the drawer; null when none was paid out in this cashier. The
 * cancellation stores it together with the document.
 */
export async function buildCashRefundReversal(
  { document_number, total_document }: Pick<DocumentRecord, 'document_number' | 'total_document'>,
  { idcashiercontrol }: Pick<CashierControlRecord, 'idcashiercontrol'>,
): Promise<CashierControlMovementRecord | null> {
  const description = describeRefund(document_number)
  const movements = await db.cashiercontrolmovement.where({ idcashiercontrol }).sortBy('created')
  const refund = movements.findLast(
    movement =>
      movement.operation === 'cash-refund' &&
      movement.description === description &&
      Number(movement.amount) === Number(total_document),
  )
  if (!refund) return null
  const { idpaymentmethod, paymentmethod_name, amount } = refund
  return buildMovement({
    idcashiercontrol,
    idpaymentmethod,
    paymentmethod_name,
    operation: 'reinforcement',
    movetype: 'in',
    amount,
    description: `Estorno devolução doc. #${document_number}`,
  })
}

/** Opens the drawer for a movement that is on record, and prints its receipt. Never throws: the record stands. */
export function handOverCash({
  idcashiercontrolmovement,
  idpaymentmethod,
}: CashierControlMovementRecord): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      if (paymentMethodOpensDrawer(await db.paymentmethod.get(idpaymentmethod), true)) await dispatch(openCashDrawer())
      await dispatch(printCashierMovementReceipt(idcashiercontrolmovement))
    } catch (error) {
      reportCaughtError('medium', 'terminal-printer', getErrorMessage(error), error)
      showFastMessage('Não foi possível imprimir o comprovante do caixa. Verifique a impressora.', 'danger')
    }
  }
}
