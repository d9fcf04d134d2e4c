/**
 * Buying on account ("convênio"): up to the customer's credit, less what he owes already. Who wants more, or is blocked, needs the
 * release of somebody who may give it. Where the store has switched `covenant` off, nobody asks for the credit.
 */

import { askPermission } from '@/core/permission/askPermission'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { updateValueGetterReducer } from '@/core/valueGetter/valueGetter'
import { underVeil } from '@/core/veil/underVeil'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { formatCpfCnpj } from '@/helper/Function/identifiers'
import { formatMoney } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { authorizeCovenant } from '@/payment/portal/covenant'
import { loadPaymentMethodList } from '@/sale/engine/list/loadPaymentMethodList'
import { backToPaymentMethods } from '@/sale/engine/payment/backToPaymentMethods'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { lineFields } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { toCents } from '@/sale/totals/splitCents'
import type { UserRecord } from '@/type/database'
import type { Customer } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { addPayerPayment } from './addPayerPayment'
import {
  askToConfirmPayer,
  lookUpPayer,
  type Payer,
  refusePayer,
  startVerifyingPayer,
  sumSpentCents,
  toPayerData,
} from './lookUpPayer'
import { clearPendingPayer, type PayerData, setPendingPayer } from './payerData'

/**
 * One permission serves both releases, the one for a blocked customer and the one for an amount
 * beyond the credit.
 */
const RELEASE = 'can_accept_negative_covenant'

const isSelfCheckout = ({ HelperSettings }: AppState) => HelperSettings.general.saleModel === is.SALEMODEL_SELFCHECKOUT

/** `picked` is the record chosen in the customer search: its name is shown when the Portal gives none. */
export function confirmCovenantCpfCnpj(cpfCnpj: string, picked?: Customer): AppThunk<Promise<void>> {
  const verify: AppThunk<Promise<void>> = async (dispatch, getState) => {
    if (!cpfCnpj) return
    // Forgets the payer of an earlier attempt first, so that a lookup that fails cannot leave
    // somebody else's data for the installments.
    clearPendingPayer(getState)
    if (!getState().HelperSettings.covenant.active) {
      if (isSelfCheckout(getState())) {
        // Withdrawn since the methods were listed: nobody would look whether the guest has an account.
        await dispatch(loadPaymentMethodList())
        return dispatch(refusePayer(new Error('O convênio não está disponível neste caixa')))
      }
      dispatch(startVerifyingPayer())
      // With the account check switched off, an attended checkout still records who buys. The null
      // balance and limit tell that no credit was examined, unlike a balance of 0.
      const data = { customer_name: picked?.name ?? null, customer_cpf_cnpj: formatCpfCnpj(cpfCnpj) }
      return dispatch(confirmPayer(cpfCnpj, { ...data, covenant_balance: null, covenant_limit: null }))
    }
    // The refusal rule is handed to the lookup, and an empty result means that the attempt has
    // ended there.
    const found = await dispatch(lookUpPayer(cpfCnpj, customer => findRefusal(customer, getState())))
    if (!found) return
    const payer = { ...found, customer: { ...found.customer, name: found.customer.name || picked?.name } }
    // A blocked customer gets this far at an attended checkout alone; the refusal rule has already
    // turned him away in self-service.
    dispatch(payer.customer.status === 'blocked' ? offerToReleaseBlocked(payer) : checkCredit(payer, false))
  }
  return runSaleCommand(verify, { joinAs: 'verifyPayer' })
}

function findRefusal({ covenantactive, status, statusdescription }: Customer, state: AppState): string | null {
  // An account that is not active is reported before any status. A blocked customer gives null
  // where an operator is present, because a supervisor may still release him.
  if (!covenantactive) return 'Cliente não possui convênio ativo'
  if (status === 'inactive') {
    return statusdescription ? `Cliente bloqueado para convênio (${statusdescription})` : 'Cliente inativo'
  }
  return status === 'blocked' && isSelfCheckout(state) ? 'Cliente bloqueado para convênio' : null
}

function describeStatus({ status, statusdescription, statusnotice }: Customer): string {
  const description = statusdescription || (status === 'blocked' ? 'Bloqueado' : 'Ativo')
  // Both texts are escaped separately, so that the line break between them remains markup.
  return escapeHtml(description) + (statusnotice ? `<br>${escapeHtml(statusnotice)}` : '')
}

/**
 * Enter authorizes and Escape returns to the methods. What authorizing means is up to the caller:
 * asking a supervisor, or going on directly.
 */
function offerRelease(title: string, text: string, onClick: () => unknown): AppThunk {
  return dispatch => {
    const goBack = () => dispatch(backToPaymentMethods())
    dispatch(
      dialogShow({
        title,
        text,
        buttons: [
          { text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape', onClick: goBack },
          { text: 'Autorizar pagamento', color: 'success', icon: 'check', hotkey: 'enter', onClick },
        ],
      }),
    )
  }
}

function offerToReleaseBlocked(payer: Payer): AppThunk {
  return (dispatch, getState) => {
    const { customer, cpfCnpj } = payer
    const release = async ({ iduser }: UserRecord) => {
      // The audit is started before the credit check but awaited after it: the next question need
      // not wait for the writing, while the callback still ends only when the entry is done.
      const audit = registerSuspiciousAction('covenant-blocked-release', {
        customer_reference: customer.reference || customer.idcustomer,
        customer_name: customer.name,
        customer_cpfcnpj: customer.cpfcnpj || cpfCnpj,
        status_code: customer.statuscode,
        status_description: customer.statusdescription,
        value: getState().SceneSale.paymentValue,
        iduserpermission: iduser,
      })
      dispatch(checkCredit(payer, true))
      await audit
    }
    const reason = `Liberação de convênio do cliente bloqueado ${escapeHtml(customer.name || cpfCnpj)}`
    // The prompt is forced at every kind of checkout here, so a logged-in user who holds the
    // permission has to be identified as well. Declining leads back to the methods.
    const askSupervisor = () =>
      dispatch(
        askPermission(RELEASE, release, () => dispatch(backToPaymentMethods()), reason, null, { forcePrompt: true }),
      )
    const text = `Cliente bloqueado para convênio.<br>Status: ${describeStatus(customer)}`
    dispatch(offerRelease('Cliente bloqueado', text, askSupervisor))
  }
}

/** The supervisor who released a blocked customer is not asked again for his credit. */
function checkCredit(payer: Payer, isReleased: boolean): AppThunk {
  return (dispatch, getState) => {
    const { SceneSale: sale } = getState()
    const limit = toCents(payer.customer.covenantlimit)
    // Whole cents keep the subtraction exact. With a limit of 500, a debt of 120 and 330 already
    // in this sale, 50000 - 12000 - 33000 leaves 5000; a payment of 100 then gives a balance of
    // -5000, stored as -50.
    const available = limit - toCents(payer.customer.covenantdebt) - sumSpentCents(sale, 'covenant', payer)
    const balance = available - toCents(sale.paymentValue)
    const data = { ...toPayerData(payer), covenant_balance: balance / 100, covenant_limit: limit / 100 }
    const goOn = () => dispatch(confirmPayer(payer.cpfCnpj, data, describeStatus(payer.customer)))
    // Using up the credit to the last cent needs no release, since a balance of 0 passes.
    if (balance >= 0) return goOn()
    const goBack = () => dispatch(backToPaymentMethods())
    // Nobody of the shop stands at a self-checkout, whoever logged in there.
    const forcePrompt = isSelfCheckout(getState())
    const askSupervisor = () => dispatch(askPermission(RELEASE, goOn, goBack, null, null, { forcePrompt }))
    // Shows what was free before this payment, not the negative balance after it.
    const text = `Saldo insuficiente: ${formatMoney(available / 100)}`
    dispatch(offerRelease('Saldo insuficiente', text, isReleased ? goOn : askSupervisor))
  }
}

/** The operator confirms who pays; where there is none, the customer may have to give his PIN. */
function confirmPayer(cpfCnpj: string, data: PayerData, statusLine = ''): AppThunk {
  return (dispatch, getState) => {
    // The PIN takes the place of the operator's confirmation. The payment data waits in the sale
    // together with the document, which the authorization needs later.
    if (isSelfCheckout(getState()) && getState().HelperSettings.covenant.requirePinOnSelfCheckout) {
      const waiting = { covenantPaymentData: data, covenantPinCpfCnpj: cpfCnpj }
      dispatch(updateSaleReducer({ ...waiting, saleStatus: is.STATUS_WAITING_COVENANT_PIN }))
      return
    }
    // Runs when the button is pressed, so the method is looked up at that moment.
    const pay = () => {
      const { paymentMethodList, selectedPaymentMethodIndex } = getState().SceneSale
      const installments = Number(paymentMethodList[selectedPaymentMethodIndex ?? -1]?.installments)
      // The negated comparison also catches a missing method or number, as NaN is not greater than
      // 1. Self-service goes this way too and pays without the question of installments.
      if (!(installments > 1) || isSelfCheckout(getState())) return dispatch(addPayerPayment(data))
      // The payer is set aside before the status changes, because confirming the installments
      // takes him from there.
      setPendingPayer(getState, data)
      return dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PAYMENT_INSTALLMENTS }))
    }
    dispatch(askToConfirmPayer('no convênio de', data, pay, statusLine))
  }
}

/** Records the waiting payment once the Portal accepts the PIN. Leaving the PIN's status ends a PinPad's reading. */
export function confirmCovenantPin(pin: string, onSuccess: () => unknown = () => {}): AppThunk<Promise<void>> {
  const authorize: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const { covenantPaymentData: data, covenantPinCpfCnpj: cpfCnpj } = getState().SceneSale
    // Without a waiting payment there is nothing a PIN could confirm, so the sale goes back to its
    // methods.
    if (!data || !cpfCnpj) return dispatch(backToPaymentMethods())
    // An empty entry keeps the waiting payment, so the customer can simply type again.
    if (!pin) return dispatch(updateSaleReducer({ ...lineFields(''), interactiveError: 'Informe a senha do convênio' }))
    dispatch(updateValueGetterReducer({ value: '' }))
    dispatch(startVerifyingPayer())
    // Taken out of the sale before the Portal is asked; the local copies carry on. After a refused
    // PIN nothing is left to confirm, and the customer has to be identified anew.
    dispatch(updateSaleReducer({ covenantPaymentData: null, covenantPinCpfCnpj: null }))
    try {
      await dispatch(underVeil('Por favor, aguarde...', () => authorizeCovenant(cpfCnpj, pin)))
    } catch (error) {
      return dispatch(refusePayer(error))
    }
    // The sale may have ended during the wait for the Portal. In that case the accepted PIN
    // records no payment and the callback is not called.
    if (dispatch(isSaleOver())) return
    onSuccess()
    await dispatch(addPayerPayment(data))
  }
  return runSaleCommand(authorize, { joinAs: 'confirmCovenantPin', locks: true })
}
