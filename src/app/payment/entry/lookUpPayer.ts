/** What the payments that name their payer share: finding him, and having the operator confirm him. */

import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { formatCpfCnpj, validateCnpj, validateCpf } from '@/helper/Function/identifiers'
import { sumBy } from '@/helper/Function/lists'
import { escapeHtml } from '@/helper/Function/text'
import { fetchPayer } from '@/payment/portal/covenant'
import { readUncountedPayments, type UncountedPayment } from '@/payment/records/readUncountedPayments'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { isSaleOver } from '@/sale/engine/state/runSaleCommand'
import { lineFields } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { toCents } from '@/sale/totals/splitCents'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import type { Customer, SceneSaleState } from '@/type/SceneSale'
import { STATUS_VERIFYING_COVENANT_CPFCNPJ } from '@/type/sale'
import type { PayerData } from './payerData'

export interface Payer {
  customer: Customer
  /** What identifies the payer: as it was typed, or his own CPF/CNPJ in place of a typed code. */
  cpfCnpj: string
  /** What the payer has paid in sales that the Portal has yet to hear of, and on other orders that are no sales yet. */
  paidElsewhere: UncountedPayment[]
}

export const startVerifyingPayer = () =>
  updateSaleReducer({ saleStatus: STATUS_VERIFYING_COVENANT_CPFCNPJ, ...lineFields('') })

/** Null when the Portal fails or `findRefusal` gives a reason: the sale is then back at the methods, and says why. */
export function lookUpPayer(
  typed: string,
  findRefusal: (customer: Customer) => string | null,
): AppThunk<Promise<Payer | null>> {
  return async (dispatch, getState) => {
    dispatch(startVerifyingPayer())
    try {
      const customer = await dispatch(underVeil('Consultando cliente...', () => fetchPayer(typed)))
      const isNumber = validateCpf(typed) || validateCnpj(typed)
      const cpfCnpj = isNumber ? typed : customer.cpfcnpj || typed
      const paidElsewhere = await readUncountedPayments(getState().SceneSale, isPaidBy(cpfCnpj))
      if (dispatch(isSaleOver())) return null
      const refusal = findRefusal(customer)
      if (refusal) throw new Error(refusal)
      return { customer, cpfCnpj, paidElsewhere }
    } catch (error) {
      await dispatch(refusePayer(error))
      return null
    }
  }
}

export function refusePayer(error: unknown): AppThunk<Promise<void>> {
  return async dispatch => {
    await dispatch(backToPaymentMethods())
    dispatch(updateSaleReducer({ interactiveError: escapeHtml(describePortalFailure(error)) }))
  }
}

export function toPayerData({ customer, cpfCnpj }: Payer): PayerData {
  return {
    idcustomer: customer.idcustomer ?? null,
    customer_cpf_cnpj: formatCpfCnpj(cpfCnpj),
    customer_name: customer.name ?? null,
    customer_reference: customer.reference ?? null,
    customer_enterprise: customer.enterprise ?? null,
  }
}

const isPaidBy =
  (cpfCnpj: string) =>
  ({ customer_cpf_cnpj }: UncountedPayment) =>
    customer_cpf_cnpj === formatCpfCnpj(cpfCnpj)

/** What was taken from the payer's credit or cashback and the Portal does not know of yet. */
export function sumSpentCents(
  { paymentList }: SceneSaleState,
  type: 'covenant' | 'cashback',
  { cpfCnpj, paidElsewhere }: Payer,
): number {
  const own = [...paymentList.filter(isPaidBy(cpfCnpj)), ...paidElsewhere]
  return sumBy(own, payment => (payment.type === type ? toCents(payment.value) : 0))
}

/** `account` ends the sentence "O pagamento será efetuado…"; `statusLine` is markup. */
export function askToConfirmPayer(
  account: string,
  { customer_name, customer_cpf_cnpj }: PayerData,
  onConfirm: () => unknown,
  statusLine = '',
): AppThunk {
  return dispatch => {
    const who = [customer_name, customer_cpf_cnpj].flatMap(text => (text ? [escapeHtml(text)] : [])).join('<br>')
    const goBack = () => dispatch(backToPaymentMethods())
    dispatch(
      dialogShow({
        title: 'Confirmação de pagamento',
        text: `O pagamento será efetuado ${account}:<br><b>${who}</b>${statusLine && `<br>Status: ${statusLine}`}`,
        buttons: [
          { text: 'Cancelar', color: 'danger', icon: 'undo', hotkey: 'escape', onClick: goBack },
          { text: 'Confirmar pagamento', color: 'success', icon: 'check', hotkey: 'enter', onClick: onConfirm },
        ],
      }),
    )
  }
}
