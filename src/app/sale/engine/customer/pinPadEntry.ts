import type { AppThunk } from '@/core/store'
import { watchEntry } from '@/core/valueGetter/valueGetter'
import { logFailure } from '@/helper/Function/report/logFailure'
import { confirmCovenantPin } from '@/payment/entry/covenantPayment'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { readTefPinPadCpf, readTefPinPadPin } from '@/tef/readPinPad'
import { READING_CANCELLED } from '@/tef/siTef/readSiTefPinPadData'
import { TefError } from '@/tef/TefCardResult'
import type { TefPinPadReading } from '@/tef/tefOperation'
import { STATUS_WAITING_COVENANT_PIN, STATUS_WAITING_CUSTOMER_CPFCNPJ } from '@/type/sale'
// biome-ignore lint/suspicious/noImportCycles: keyboard and PIN pad answer one question, and each ends the other
import { confirmCustomerCpfCnpj } from './customerCpfCnpj'

/** The terminal has one PinPad: at most one reading of each kind is under way. */
const getPending = defineSaleMemory(
  (): Record<'cpfCnpj' | 'pin', TefPinPadReading | null> => ({ cpfCnpj: null, pin: null }),
  ({ cpfCnpj, pin }) => {
    cpfCnpj?.cancel()
    pin?.cancel()
  },
)

/** Lets the customer type the CPF or CNPJ on the PinPad while the sale asks for it, where there is one. */
export function requestCpfCnpjOnPinPad(): AppThunk<TefPinPadReading | null> {
  return (dispatch, getState) => {
    const { tef } = getState().HelperSettings
    if (!tef.active || !tef.collectCpfOnPinPad) return null
    const pending = getPending(getState)
    if (pending.cpfCnpj) return pending.cpfCnpj
    const request = readTefPinPadCpf(getState(), dispatch)
    pending.cpfCnpj = request
    if (request) dispatch(awaitCpfCnpj(request))
    return request
  }
}

function awaitCpfCnpj(request: TefPinPadReading): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const digits = await readDigits(request)
    const pending = getPending(getState)
    // The sale has left the question, or another one asks.
    if (pending.cpfCnpj !== request) return
    pending.cpfCnpj = null
    if (!digits) return
    if (digits.length === 11 || digits.length === 14) {
      await dispatch(confirmCustomerCpfCnpj(digits, dispatch(watchEntry()).close))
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
    const isGivenUp = error instanceof TefError && error.code === READING_CANCELLED
    if (!isGivenUp) logFailure('Falha na leitura do PinPad:', error)
    return ''
  }
}

export function cancelCpfCnpjOnPinPad(): AppThunk<void> {
  return (_dispatch, getState) => {
    const pending = getPending(getState)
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
    const pending = getPending(getState)
    if (pending.pin) return pending.pin
    const request = readTefPinPadPin(getState(), dispatch)
    pending.pin = request
    if (request) dispatch(awaitCovenantPin(request))
    return request
  }
}

function awaitCovenantPin(request: TefPinPadReading): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const pin = await readDigits(request)
    const pending = getPending(getState)
    if (pending.pin !== request) return
    pending.pin = null
    if (pin) await dispatch(confirmCovenantPin(pin, dispatch(watchEntry()).close))
  }
}

export function cancelCovenantPinOnPinPad(): AppThunk<void> {
  return (_dispatch, getState) => {
    const pending = getPending(getState)
    const request = pending.pin
    pending.pin = null
    request?.cancel()
  }
}

/**
 * Asks the customer on the PinPad what the sale asks him, and takes back what it no longer asks: the card machine does
 * nothing else meanwhile.
 */
export function followSaleOnPinPad(): AppThunk<void> {
  return (dispatch, getState) => {
    const { saleStatus } = getState().SceneSale
    dispatch(saleStatus === STATUS_WAITING_CUSTOMER_CPFCNPJ ? requestCpfCnpjOnPinPad() : cancelCpfCnpjOnPinPad())
    dispatch(saleStatus === STATUS_WAITING_COVENANT_PIN ? requestCovenantPinOnPinPad() : cancelCovenantPinOnPinPad())
  }
}
