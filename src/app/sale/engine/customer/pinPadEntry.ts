import type { AppThunk } from '@/core'

export interface PinPadRequest {
  promise: Promise<string>
  cancel: () => void
}

/** Lets the customer type the CPF or CNPJ on the PinPad, where there is one. */
export function requestCpfCnpjOnPinPad(): AppThunk<PinPadRequest | null> {
  throw new Error('requestCpfCnpjOnPinPad is not filled in yet')
}

export function cancelCpfCnpjOnPinPad(): AppThunk<void> {
  throw new Error('cancelCpfCnpjOnPinPad is not filled in yet')
}

export function requestCovenantPinOnPinPad(): AppThunk<PinPadRequest | null> {
  throw new Error('requestCovenantPinOnPinPad is not filled in yet')
}

export function cancelCovenantPinOnPinPad(): AppThunk<void> {
  throw new Error('cancelCovenantPinOnPinPad is not filled in yet')
}
