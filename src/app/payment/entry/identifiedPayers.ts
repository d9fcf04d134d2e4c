/** Cashback, and the methods that only record who paid. */

import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { toCents } from '@/sale/totals/splitCents'
import type { Customer } from '@/type/SceneSale'
import { addPayerPayment } from './addPayerPayment'
import { askToConfirmPayer, lookUpPayer, sumSpentCents, toPayerData } from './lookUpPayer'

/**
 * Checks a typed CPF/CNPJ and, once the operator confirms the payer, adds a payment in that name.
 * Both entry points look the payer up through `lookUpPayer` with the same refusals; cashback must
 * also cover the amount. A failed lookup has already put the sale back at the payment methods, so
 * the callers just stop.
 */
const REFUSALS = new Map([
  ['inactive', 'Cliente inativo'],
  ['blocked', 'Cliente bloqueado'],
])
/**
 * A customer with no status, or one not listed, is accepted.
 */
const findRefusal = ({ status }: Customer) => REFUSALS.get(status ?? '') ?? null

export function confirmCashbackCpfCnpj(cpfCnpj: string): AppThunk<Promise<void>> {
  const verify: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const payer = cpfCnpj && (await dispatch(lookUpPayer(cpfCnpj, findRefusal)))
    if (!payer) return
    const { SceneSale: sale } = getState()
    // Subtracts what the Portal does not know of yet. With 50.00 of cashback and 20.00 spent, 3000
    // cents are left, enough for exactly 30.00.
    const available = toCents(payer.customer.cashback) - sumSpentCents(sale, 'cashback', payer)
    if (available >= toCents(sale.paymentValue)) {
      const { customer_enterprise: _enterprise, ...data } = toPayerData(payer)
      return dispatch(askToConfirmPayer('no cashback de', data, () => dispatch(addPayerPayment(data))))
    }
    // The sale is already back at the methods when the dialog opens, so its button needs no
    // action.
    await dispatch(backToPaymentMethods())
    dispatch(
      dialogShow({
        title: 'Saldo insuficiente',
        text: `Saldo insuficiente: ${formatMoney(available / 100)}`,
        buttons: [{ text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape' }],
      }),
    )
  }
  return runSaleCommand(verify, { joinAs: 'verifyPayer' })
}

export function confirmPaymentCustomerCpfCnpj(cpfCnpj: string): AppThunk<Promise<void>> {
  const verify: AppThunk<Promise<void>> = async dispatch => {
    const payer = cpfCnpj && (await dispatch(lookUpPayer(cpfCnpj, findRefusal)))
    if (!payer) return
    const data = toPayerData(payer)
    // No balance is checked here, since the method only records who paid.
    dispatch(askToConfirmPayer('em nome de', data, () => dispatch(addPayerPayment(data))))
  }
  return runSaleCommand(verify, { joinAs: 'verifyPayer' })
}
