/*
 * Guards the way to payment for a sale with alcohol: the buyer must be a registered customer who
 * is not known to be a minor. A customer with an id is judged by his birthday alone, while a bare
 * CPF/CNPJ is first searched for. A number that passes, or that a supervisor releases, is kept in
 * `alcoholicCheckedCpfCnpj`, so the next try skips the search. Each obstacle opens a dialog or a
 * question and answers false at once; its buttons later forget the customer, register him or start
 * the way to payment again through the given continuations.
 */
import { askPermission } from '@/core/permission/askPermission'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppState, AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'
import { searchCustomers } from '@/payment/portal/searchCustomers'
import { isSaleOver, runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { lineFields } from '@/sale/state/inputLine'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { Customer, SaleChange } from '@/type/SceneSale'
import { SALEMODEL_SELFCHECKOUT, STATUS_WAITING_PAYMENT_METHOD, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { askCustomerCpfCnpj } from './customerRequirements'
import { setSaleCustomer } from './setSaleCustomer'

const AGE_OF_MAJORITY = 18

/** Until the midnight that begins his eighteenth birthday. Without a readable birthday nobody counts as a minor. */
export function isMinor({ birthday }: Customer, now = trustedNow()): boolean {
  // Only the leading date is read and a time after it is ignored: '2008-07-15 00:00:00' gives
  // local midnight of 15 July 2026. Without a match `year` is undefined and the answer is false.
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})/.exec(birthday ?? '') ?? []
  return Boolean(year) && now < new Date(Number(year) + AGE_OF_MAJORITY, Number(month) - 1, Number(day))
}

interface Continuations {
  /** Tries the way to payment again. */
  goOn: () => unknown
  /** Opens the registration for this CPF/CNPJ. */
  register: (cpfCnpj: string) => unknown
}

const isSelfCheckout = ({ HelperSettings }: AppState) => HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT

/** Lets alcohol go to registered customers of age only; true when the sale may go on now. */
export function verifyAlcoholicSaleCustomer({ goOn, register }: Continuations): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const { selectedCustomer, customerCpfCnpj, alcoholicCheckedCpfCnpj } = getState().SceneSale
    if (selectedCustomer?.idcustomer) return dispatch(checkAge(selectedCustomer))
    const cpfcnpj = normalizeAlphanumeric(customerCpfCnpj)
    // The question does not resume this check; the way to payment has to be tried again once a
    // number is there.
    if (!cpfcnpj) {
      await dispatch(askCustomerCpfCnpj())
      return false
    }
    // Holds for this number only. Another one does not match and is searched for anew.
    if (cpfcnpj === alcoholicCheckedCpfCnpj) return true

    // Null stands for a failed search and an empty list for an unknown number. The two lead to
    // different dialogs below, so the failure must not be turned into an empty list.
    const found = await dispatch(underVeil('Consultando cliente...', () => searchCustomers({ cpfcnpj }))).catch(
      () => null,
    )
    // During the search the sale may have ended or received another number. The answer then
    // belongs to nobody on this sale and is dropped without a dialog.
    if (dispatch(isSaleOver()) || getState().SceneSale.customerCpfCnpj !== customerCpfCnpj) return false
    // A record without an id or with the status 'inactive' counts as not registered; a missing
    // status does not exclude it.
    const customer = found?.find(({ idcustomer, status }) => idcustomer && status !== 'inactive')
    if (!customer) {
      dispatch(found ? showUnregistered(() => register(cpfcnpj)) : showLookupFailure(cpfcnpj, goOn))
      return false
    }
    if (!dispatch(checkAge(customer))) return false
    // Stored only after the age check, because a remembered number returns early above and would
    // skip that check.
    dispatch(updateSaleReducer({ alcoholicCheckedCpfCnpj: cpfcnpj }))
    return true
  }
}

/** Back to the items, without the refused customer or his prices. */
function forgetCustomer(): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    // A guest may have named him at the payment. From his bags' last weighing he finds back by himself.
    const isLeft = !isSelfCheckout(getState()) || getState().SceneSale.saleStatus === STATUS_WAITING_PAYMENT_METHOD
    const change: SaleChange = { ...lineFields(''), ...(isLeft && { saleStatus: STATUS_WAITING_PRODUCT }) }
    // A customer without a number makes `setSaleCustomer` drop the fidelity and VIP prices that
    // the refused one brought.
    await dispatch(setSaleCustomer({ cpfcnpj: null }, change))
  })
}

function refuse(title: string, text: string): AppThunk {
  return dispatch => {
    const onClick = () => dispatch(forgetCustomer())
    dispatch(
      dialogShow({ title, text, buttons: [{ text: 'Ok', color: 'success', icon: 'check', hotkey: 'enter', onClick }] }),
    )
  }
}

function checkAge(customer: Customer): AppThunk<boolean> {
  return dispatch => {
    if (!isMinor(customer)) return true
    dispatch(refuse('Venda não permitida', 'Produto alcoólico não pode ser vendido para menor de 18 anos.'))
    return false
  }
}

function showUnregistered(register: () => unknown): AppThunk {
  return (dispatch, getState) => {
    const title = 'Cliente não cadastrado'
    const rule = 'Produto alcoólico só pode ser vendido para cliente cadastrado.'
    // At self-checkout the guest can only confirm; registering or naming another number is not
    // offered.
    if (isSelfCheckout(getState())) return dispatch(refuse(title, `${rule} Procure um atendente.`))
    // The refused customer and his prices leave before the next number is asked for, so they do
    // not linger if that question is abandoned.
    const askAnother = async () => {
      await dispatch(forgetCustomer())
      await dispatch(askCustomerCpfCnpj())
    }
    dispatch(
      dialogShow({
        title,
        text: `${rule} Cadastre o cliente agora ou informe outro CPF.`,
        buttons: [
          {
            text: 'Voltar',
            color: 'danger',
            icon: 'undo',
            hotkey: 'escape',
            onClick: () => dispatch(forgetCustomer()),
          },
          { text: 'Informar outro CPF', color: 'primary', onClick: askAnother },
          { text: 'Cadastrar cliente agora', color: 'success', icon: 'check', hotkey: 'enter', onClick: register },
        ],
      }),
    )
  }
}

/** A failure never lets the sale through: only a supervisor does. */
function showLookupFailure(cpfCnpj: string, goOn: () => unknown): AppThunk {
  return (dispatch, getState) => {
    const goBack = () => dispatch(forgetCustomer())
    // The number is marked before `goOn`, so the new try finds it checked and passes without a
    // search. 'Tentar novamente' calls `goOn` without the mark and therefore searches again.
    const release = () => {
      dispatch(updateSaleReducer({ alcoholicCheckedCpfCnpj: cpfCnpj }))
      goOn()
    }
    const askSupervisor = () =>
      dispatch(
        askPermission(
          'can_release_alcoholic_without_customer_check',
          release,
          goBack,
          'Liberação de produto alcoólico sem consulta do cadastro do cliente',
          null,
          { forcePrompt: isSelfCheckout(getState()) },
        ),
      )
    dispatch(
      dialogShow({
        title: 'Não foi possível consultar o cadastro',
        text: 'Não foi possível conferir se o CPF informado é de um cliente cadastrado. Verifique a conexão e tente de novo, ou peça a liberação de um supervisor.',
        buttons: [
          { text: 'Voltar', color: 'danger', icon: 'undo', hotkey: 'escape', onClick: goBack },
          { text: 'Liberar com supervisor', color: 'primary', onClick: askSupervisor },
          { text: 'Tentar novamente', color: 'success', icon: 'check', hotkey: 'enter', onClick: goOn },
        ],
      }),
    )
  }
}
