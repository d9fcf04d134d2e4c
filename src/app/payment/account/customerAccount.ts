import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_CUSTOMER_PAYING_BILL } from '@/type/sale'

/** What a customer owes the shop. This terminal does not receive it yet, and says so. */

/** The periods of a statement in days; 0 is the whole history. */
const CUSTOMER_STATEMENT_PERIODS: readonly number[] = [0, 30, 180, 365, 1825]
const FIRST_PERIOD = 365

const UNAVAILABLE = 'Este caixa ainda não atende as contas de clientes.'

/** Looks up the open bills of a customer. */
export function confirmBillPaymentCpfCnpj(_cpfCnpj: string, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  return async dispatch => {
    done()
    await dispatch(closeCustomerBillPayment())
    dispatch(updateSaleReducer({ interactiveError: UNAVAILABLE }))
  }
}

/** Leaves the customer's bills, or the question whose they are. */
export function closeCustomerBillPayment(): AppThunk<Promise<void>> {
  return resetSaleState()
}

export function loadCustomerStatement(_periodDays: number = FIRST_PERIOD): AppThunk<Promise<void>> {
  return async () => showFastMessage(UNAVAILABLE, 'warning')
}

/** Shows the next longer period, or the one before it. */
export function changeCustomerStatementPeriod(step: 1 | -1): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const current = Number(getState().SceneSale.customerStatementData.periodDays ?? FIRST_PERIOD)
    const index = Math.max(0, CUSTOMER_STATEMENT_PERIODS.indexOf(current))
    const next = CUSTOMER_STATEMENT_PERIODS[index + step]
    if (next !== undefined) await dispatch(loadCustomerStatement(next))
  }
}

export function printCustomerStatement(): AppThunk<Promise<void>> {
  return async () => showFastMessage(UNAVAILABLE, 'warning')
}

export function closeCustomerStatement(): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: STATUS_CUSTOMER_PAYING_BILL })
}
