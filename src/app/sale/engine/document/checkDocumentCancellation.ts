import type { AppState, AppThunk } from '@/core/store'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { refreshExchangeVoucher } from '@/payment/portal/findExchangeVoucher'
import { getUsedValue } from '@/payment/records/voucherFields'
import type { CashierControlRecord, DocumentRecord } from '@/type/database'
import { RETURNTYPE_CASH } from '@/type/sale'
import { getPreviousCashierClose, isCashierRuleActive, isInCashierWindow, isInCurrentCashier } from './cashierWindow'

/** Fails, in words for the operator, when a document may not be cancelled here and now. */
export function checkDocumentCancellation(document: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // Of a store that has given up budgets, one that was paid can only be cancelled, whenever it was made.
    const isStranded = document.operation === 'budget' && !getState().HelperSettings.budget.active
    if (!isStranded && isCashierRuleActive(getState())) await checkCashierWindow(getState(), document)
    if (document.operation !== 'sale-return') return
    if (document.return_type === RETURNTYPE_CASH) await getRefundCashier(getState(), document)
    else await dispatch(checkVoucher(document))
  }
}

async function checkCashierWindow(state: AppState, document: DocumentRecord): Promise<void> {
  const { cashier } = state.HelperSettings
  const openCashier = await getOpenCashierControl(state)
  const previousClose = await getPreviousCashierClose(openCashier, cashier)
  if (isInCashierWindow(document, openCashier, cashier, previousClose)) return
  throw new Error(
    'Só é possível cancelar vendas realizadas após a última abertura de caixa, com o caixa aberto, ou vendas feitas sem caixa aberto depois do último fechamento. Esta venda pertence a um caixa já fechado ou a outro turno.',
  )
}

/** Refuses to cancel a return whose voucher has paid something, here or at another checkout. */
function checkVoucher(document: DocumentRecord): AppThunk<Promise<void>> {
  return async dispatch => {
    if (getUsedValue(await dispatch(refreshExchangeVoucher(document))) === 0) return
    throw new Error('Não é possível cancelar: o vale-troca desta devolução já foi utilizado em outra venda.')
  }
}

/** The drawer that paid a return out gets the money back; null where no cashier is in use, or for any other document. */
export async function getRefundCashier(
  state: AppState,
  document: DocumentRecord,
): Promise<CashierControlRecord | null> {
  const { cashier } = state.HelperSettings
  const isCashReturn = document.operation === 'sale-return' && document.return_type === RETURNTYPE_CASH
  if (!isCashReturn || !cashier.active) return null
  const openCashier = await getOpenCashierControl(state)
  if (openCashier && isInCurrentCashier(document, openCashier, cashier)) return openCashier
  throw new Error(
    'Só é possível cancelar uma devolução em dinheiro com o caixa em que ela foi realizada aberto, para lançar o estorno.',
  )
}
