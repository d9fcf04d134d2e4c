import type { AppState } from '@/core/store'
import { getCardClient, type PinPadField } from './cardClient'
import { isTefBusy, runTefOperation } from './tefOperation'

export interface TefPinPadReading {
  /** The digits that the customer typed; empty when the reading was given up. */
  promise: Promise<string>
  cancel(): void
}

/** Lets the customer type the CPF or CNPJ; null while the card machine serves otherwise, or when it cannot ask. */
export function readTefPinPadCpf(state: AppState): TefPinPadReading | null {
  return readPinPad(state, 'cpf')
}

/** Lets the customer type the PIN of the account that pays. */
export function readTefPinPadPin(state: AppState): TefPinPadReading | null {
  return readPinPad(state, 'pin')
}

function readPinPad({ HelperSettings }: AppState, field: PinPadField): TefPinPadReading | null {
  const client = isTefBusy() ? null : getCardClient(HelperSettings, HelperSettings.tef.model ?? '')
  if (!client) return null
  const ending = new AbortController()
  const promise = runTefOperation(() => client.readPinPad(field, ending.signal)).catch(error => {
    if (ending.signal.aborted) return ''
    throw error
  })
  return { promise, cancel: () => ending.abort() }
}
