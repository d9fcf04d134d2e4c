/*
 * Asks the loyalty services about a typed CPF/CNPJ and reports to the operator, or skips the
 * question. The confirming path clears the input and runs askLoyalty under the veil; the look-ups
 * price the sale themselves, so what comes back here is just texts and a failure. Both paths put
 * the sale back at the product status, and go on to the payment when nextSaleStatus pointed there.
 */
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { escapeHtml } from '@/helper/Function/text'
import { LOOKUP_FAILURE } from '@/payment/portal/loyaltyLookups'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { tellError } from '@/sale/item/tellError'
import { setInteractiveHuman } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import { STATUS_WAITING_PAYMENT_METHOD, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { lookUpFidelity, lookUpVip } from './identifyLoyaltyCustomer'

interface LoyaltyAnswer {
  title: string
  text: string
}

/** Takes the CPF/CNPJ typed for fidelity and VIP prices, and tells the operator who that is. */
export function confirmFidelityCpfCnpj(cpfCnpj: string, done: () => unknown = () => {}): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    if (!cpfCnpj) return
    // Taken before the look-ups, so the way on depends on where the sale was headed when the
    // number was confirmed.
    const isPaymentNext = getState().SceneSale.nextSaleStatus === STATUS_WAITING_PAYMENT_METHOD
    dispatch(setInteractiveHuman(''))
    const { answers, failure } = await dispatch(
      underVeil('Consultando o cliente...', () => dispatch(askLoyalty(cpfCnpj))),
    )
    // The sale can end while the answers are awaited; then neither the status nor a message nor
    // the callback may touch what follows it.
    if (dispatch(isSaleOver())) return
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT }))
    // What was begun before, such as a quantity, still counts.
    if (failure) dispatch(tellError(failure))
    done()
    if (answers.length > 0) {
      // Two answers share the title 'Cliente' and are joined by a space, as in "Cliente
      // identificado: Ana. Cliente localizado, mas não é VIP."; a single one keeps its own title.
      const title = answers.length > 1 ? 'Cliente' : answers[0]?.title
      dispatch(dialogShow({ title, text: escapeHtml(answers.map(answer => answer.text).join(' ')) }))
    }
    if (isPaymentNext) await dispatch(goToPayment())
  })
}

/**
 * Without a name the sentence just closes: 'Cliente VIP' and null give "Cliente VIP."
 */
const named = (words: string, name: string | null) => `${words}${name ? `: ${name}` : ''}.`

/** One look-up that fails does not keep the other from being made. */
function askLoyalty(cpfCnpj: string): AppThunk<Promise<{ answers: LoyaltyAnswer[]; failure: string | null }>> {
  return async (dispatch, getState) => {
    const { fidelity, vip } = getState().HelperSettings
    const answers: LoyaltyAnswer[] = []
    let failure: string | null = null
    // Catches its own error, so the caller goes on to the next look-up. The sale is checked again
    // each time, because it may have ended during the one before.
    const ask = async (title: string, lookUp: () => Promise<string>) => {
      try {
        if (!dispatch(isSaleOver())) answers.push({ title, text: await lookUp() })
      } catch (error) {
        // If both look-ups fail, the first failure is the one told. An empty description falls
        // back to the general text.
        failure ??= escapeHtml(describePortalFailure(error)) || LOOKUP_FAILURE
      }
    }
    // A programme that is not active adds neither an answer nor a failure; with both off, no
    // dialog opens.
    if (fidelity?.active) {
      await ask('Fidelidade', async () => {
        const { fidelityParticipant, fidelityCustomerName } = await dispatch(lookUpFidelity(cpfCnpj))
        return fidelityParticipant
          ? named('Cliente identificado', fidelityCustomerName)
          : 'Cliente localizado, mas não participa da fidelidade.'
      })
    }
    if (vip?.active) {
      await ask('Cliente VIP', async () => {
        const { vipCustomer, vipCustomerName } = await dispatch(lookUpVip(cpfCnpj))
        return vipCustomer ? named('Cliente VIP', vipCustomerName) : 'Cliente localizado, mas não é VIP.'
      })
    }
    return { answers, failure }
  }
}

/** Goes on without identifying the customer, back to the payment when the question came from there. */
export function skipFidelityCpfCnpj(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isPaymentNext = getState().SceneSale.nextSaleStatus === STATUS_WAITING_PAYMENT_METHOD
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, interactiveHumanIn: '', interactiveHumanOut: '' }))
    if (isPaymentNext) await dispatch(goToPayment())
  }
}
