import type { AppThunk } from '@/core/store'
import { watchEntry } from '@/core/valueGetter/valueGetter'
import { confirmCovenantPin } from '@/payment/entry/covenantPayment'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { readTefPinPadCpf, readTefPinPadPin } from '@/tef/readPinPad'
import type { TefPinPadReading } from '@/tef/tefOperation'
import { STATUS_WAITING_COVENANT_PIN, STATUS_WAITING_CUSTOMER_CPFCNPJ } from '@/type/sale'
// biome-ignore lint/suspicious/noImportCycles: keyboard and PIN pad answer one question, and each ends the other
import { confirmCustomerCpfCnpj } from './customerCpfCnpj'

/** What a customer may be asked on the PinPad. */
const QUESTIONS = {
  cpfCnpj: { setting: 'collectCpfOnPinPad', read: readTefPinPadCpf, confirm: confirmCpfCnpj },
  pin: { setting: 'collectPinOnPinPad', read: readTefPinPadPin, confirm: confirmCovenantPin },
} as const
type Question = keyof typeof QUESTIONS

/** At most one reading of each kind is under way. */
const getPending = defineSaleMemory(
  (): Record<Question, TefPinPadReading | null> => ({ cpfCnpj: null, pin: null }),
  ({ cpfCnpj, pin }) => {
    cpfCnpj?.cancel()
    pin?.cancel()
  },
)

/** Each starts a reading while the sale asks for it, where there is a PinPad. */
export const requestCpfCnpjOnPinPad = () => request('cpfCnpj')
export const requestCovenantPinOnPinPad = () => request('pin')

export const cancelCpfCnpjOnPinPad = () => cancel('cpfCnpj')
export const cancelCovenantPinOnPinPad = () => cancel('pin')

function request(question: Question): AppThunk<TefPinPadReading | null> {
  return (dispatch, getState) => {
    const { setting, read } = QUESTIONS[question]
    const { tef } = getState().HelperSettings
    if (!tef.active || !tef[setting]) return null
    const pending = getPending(getState)
    if (pending[question]) return pending[question]
    const reading = read(getState(), dispatch)
    pending[question] = reading
    if (reading) dispatch(awaitAnswer(question, reading))
    return reading
  }
}

function awaitAnswer(question: Question, reading: TefPinPadReading): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // A failed reading is no answer: the operator types the number.
    const digits = await reading.promise.catch(() => '')
    const pending = getPending(getState)
    // The sale has left the question, or another one asks.
    if (pending[question] !== reading) return
    pending[question] = null
    if (digits) await dispatch(QUESTIONS[question].confirm(digits, dispatch(watchEntry()).close))
  }
}

function cancel(question: Question): AppThunk<void> {
  return (_dispatch, getState) => {
    const pending = getPending(getState)
    const reading = pending[question]
    pending[question] = null
    reading?.cancel()
  }
}

function confirmCpfCnpj(digits: string, close: () => void): AppThunk<Promise<void>> {
  return async dispatch => {
    if (digits.length === 11 || digits.length === 14) {
      await dispatch(confirmCustomerCpfCnpj(digits, close))
      return
    }
    dispatch(updateSaleReducer({ interactiveError: 'Digite 11 números (CPF) ou 14 números (CNPJ) no PinPad' }))
    dispatch(requestCpfCnpjOnPinPad())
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
