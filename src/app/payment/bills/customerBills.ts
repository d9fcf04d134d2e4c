/** What a customer owes the shop: his open bills and his statement. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { printStatement } from '@/device/printout/printStatement'
import { getErrorMessage } from '@/helper/Function/errors'
import { normalizeAlphanumeric, validateCnpj, validateCpf } from '@/helper/Function/identifiers'
import { escapeHtml } from '@/helper/Function/text'
import { fetchCustomerBills, fetchCustomerStatement } from '@/payment/portal/receivables'
import { describeInvalidCpfCnpj } from '@/sale/engine/customer/customerCpfCnpj'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { CUSTOMER_STATEMENT_PERIODS, FIRST_STATEMENT_PERIOD } from '@/type/customerBills'
import { STATUS_CUSTOMER_PAYING_BILL, STATUS_VIEWING_CUSTOMER_STATEMENT } from '@/type/sale'

/** Up to this length a text is a customer's code, which has no check digits. */
const LONGEST_CODE = 10

/** Opens the bills of a CPF/CNPJ or a customer code; `done` runs once they are on screen. */
export function confirmBillPaymentCpfCnpj(text: string, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!text) return
    dispatch(setInteractiveHuman(''))
    const isChecked = getState().HelperSettings.general.validadeCustomerCpfCnpj && text.length > LONGEST_CODE
    if (isChecked && !validateCpf(text) && !validateCnpj(text)) {
      return dispatch(updateSaleReducer({ interactiveError: describeInvalidCpfCnpj(normalizeAlphanumeric(text)) }))
    }
    if (await dispatch(loadCustomerReceivables(text))) done()
  }
}

/** Answers whether the bills are on screen. Without an argument, reads those of the shown customer again. */
export function loadCustomerReceivables(cpfCnpj?: string): AppThunk<Promise<boolean | undefined>> {
  const load: AppThunk<Promise<boolean>> = async (dispatch, getState) => {
    const identity = cpfCnpj ?? getState().SceneSale.customerBillPaymentData.customercpfcnpj ?? ''
    try {
      const bills = await dispatch(underVeil('Consultado cliente...', () => fetchCustomerBills(identity)))
      // A customer without CPF/CNPJ is asked for again by the code that found him.
      const customerBillPaymentData = { ...bills, customercpfcnpj: bills.customercpfcnpj || identity }
      dispatch(updateSaleReducer({ customerBillPaymentData, saleStatus: STATUS_CUSTOMER_PAYING_BILL }))
      return true
    } catch (error) {
      dispatch(updateSaleReducer({ interactiveError: escapeHtml(describePortalFailure(error)) }))
      return false
    }
  }
  return runSaleCommand(load, { joinAs: 'loadCustomerReceivables' })
}

/** Leaves the customer's bills, or the question whose they are. */
export function closeCustomerBillPayment(): AppThunk<Promise<void>> {
  return resetSaleState()
}

export function loadCustomerStatement(periodDays: number = FIRST_STATEMENT_PERIOD): AppThunk<Promise<void>> {
  const load: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const { idcustomer, customercpfcnpj: cpfcnpj } = getState().SceneSale.customerBillPaymentData
    if (!idcustomer && !cpfcnpj) return showFastMessage('Cliente nao identificado para abrir o extrato.', 'warning')
    try {
      const customerStatementData = await dispatch(
        underVeil('Carregando extrato...', () => fetchCustomerStatement({ idcustomer, cpfcnpj, periodDays })),
      )
      dispatch(updateSaleReducer({ customerStatementData, saleStatus: STATUS_VIEWING_CUSTOMER_STATEMENT }))
    } catch (error) {
      dispatch(dialogShow({ title: 'Falha ao carregar extrato', text: escapeHtml(describePortalFailure(error)) }))
    }
  }
  return runSaleCommand(load, { joinAs: 'loadCustomerStatement', locks: true })
}

/** Shows the next longer period, or the one before it. */
export function changeCustomerStatementPeriod(step: 1 | -1): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const current = getState().SceneSale.customerStatementData.periodDays ?? FIRST_STATEMENT_PERIOD
    const index = CUSTOMER_STATEMENT_PERIODS.findIndex(({ value }) => value === current)
    const next = CUSTOMER_STATEMENT_PERIODS[Math.max(0, index) + step]
    if (next) await dispatch(loadCustomerStatement(next.value))
  }
}

export function printCustomerStatement(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      await dispatch(printStatement(getState().SceneSale.customerStatementData))
    } catch (error) {
      dispatch(dialogShow({ title: 'Extrato não impresso', text: escapeHtml(getErrorMessage(error)) }))
    }
  }
}

export function closeCustomerStatement(): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: STATUS_CUSTOMER_PAYING_BILL })
}
