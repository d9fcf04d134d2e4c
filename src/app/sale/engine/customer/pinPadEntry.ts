import { type AppThunk, valueGetterHide } from '@/core'
import { confirmCovenantPin } from '@/payment'
import { readTefPinPadCpf, readTefPinPadPin, type TefPinPadReading } from '@/tef'
import { STATUS_WAITING_COVENANT_PIN, STATUS_WAITING_CUSTOMER_CPFCNPJ } from '@/type/sale'
import { updateSaleReducer } from '../state/updateSaleReducer'
import { confirmCustomerCpfCnpj } from './customerCpfCnpj'

/** The terminal has one PinPad: at most one reading of each kind is under way. */
const pending: { cpfCnpj: TefPinPadReading | null; pin: TefPinPadReading | null } = { cpfCnpj: null, pin: null }

/** Lets the customer type the CPF or CNPJ on the PinPad while the sale asks for it, where there is one. */
export function requestCpfCnpjOnPinPad(): AppThunk<TefPinPadReading | null> {
  return (dispatch, getState) => {
    const { tef } = getState().HelperSettings
    if (!tef.active || !tef.collectCpfOnPinPad) return null
    if (pending.cpfCnpj) return pending.cpfCnpj
    const request = readTefPinPadCpf()
    pending.cpfCnpj = request
    if (request) dispatch(awaitCpfCnpj(request))
    return request
  }
}

function awaitCpfCnpj(request: TefPinPadReading): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isStillAsked = () => getState().SceneSale.saleStatus === STATUS_WAITING_CUSTOMER_CPFCNPJ
    const digits = await readDigits(request)
    if (pending.cpfCnpj === request) pending.cpfCnpj = null
    if (!digits || !isStillAsked()) return
    if (digits.length === 11 || digits.length === 14) {
      await dispatch(confirmCustomerCpfCnpj(digits, () => dispatch(valueGetterHide())))
      return
    }
    dispatch(updateSaleReducer({ interactiveError: 'Digite 11 números (CPF) ou 14 números (CNPJ) no PinPad' }))
    dispatch(requestCpfCnpjOnPinPad())
  }
}

/** A failed reading is no answer: the operator types the number. */
async function readDigits(request: TefPinPadReading): Promise<string> {
  try {
    return await request.promise
  } catch (error) {
    console.warn('Falha na leitura do PinPad:', error)
    return ''
  }
}

export function cancelCpfCnpjOnPinPad(): AppThunk<void> {
  return () => {
    const request = pending.cpfCnpj
    pending.cpfCnpj = null
    request?.cancel()
  }
}

/** Lets the customer type the covenant's PIN on the PinPad, where there is one. */
export function requestCovenantPinOnPinPad(): AppThunk<TefPinPadReading | null> {
  return (dispatch, getState) => {
    const { tef } = getState().HelperSettings
    if (!tef.active || !tef.collectPinOnPinPad) return null
    if (pending.pin) return pending.pin
    const request = readTefPinPadPin()
    pending.pin = request
    if (request) dispatch(awaitCovenantPin(request))
    return request
  }
}

function awaitCovenantPin(request: TefPinPadReading): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const pin = await readDigits(request)
    if (pending.pin === request) pending.pin = null
    if (!pin || getState().SceneSale.saleStatus !== STATUS_WAITING_COVENANT_PIN) return
    await dispatch(confirmCovenantPin(pin, () => dispatch(valueGetterHide())))
  }
}

export function cancelCovenantPinOnPinPad(): AppThunk<void> {
  return () => {
    const request = pending.pin
    pending.pin = null
    request?.cancel()
  }
}
