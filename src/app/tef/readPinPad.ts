import type { AppDispatch, AppState } from '@/core/store'
import { isDesktopShell } from '@/helper/Function/platform'
import { type PinPadField, readSiTefPinPadData } from '@/tef/siTef/readSiTefPinPadData'
import { isTefBusy, type TefPinPadReading, trackPinPadReading } from './tefOperation'

/** Lets the customer type the CPF or CNPJ; null while the TEF client is busy, or when it cannot ask. */
export function readTefPinPadCpf(state: AppState, dispatch: AppDispatch): TefPinPadReading | null {
  return readPinPad(state, dispatch, 'cpf')
}

/** Lets the customer type the PIN of the account that pays. */
export function readTefPinPadPin(state: AppState, dispatch: AppDispatch): TefPinPadReading | null {
  return readPinPad(state, dispatch, 'pin')
}

function readPinPad(state: AppState, dispatch: AppDispatch, field: PinPadField): TefPinPadReading | null {
  if (isTefBusy() || state.HelperSettings.tef.model !== 'sitef' || !isDesktopShell()) return null
  return trackPinPadReading(readSiTefPinPadData(state, dispatch, field))
}
