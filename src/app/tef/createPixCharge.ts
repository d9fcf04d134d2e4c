import type { AppState } from '@/core'

export interface PixCharge {
  id: string
  /** The QR code: PNG in Base64. */
  qrcode: string
  /** The text for "copy and paste". */
  qrcode_address: string
}

const NO_PROVIDER = 'Este terminal ainda não cobra Pix pelo provedor. Escolha outra forma de pagamento.'

/** Asks the Pix provider for a code of this amount; there is no client for it here yet. */
export async function createPixCharge(_state: AppState, _value: number): Promise<PixCharge> {
  throw new Error(NO_PROVIDER)
}

/** "approved" once the customer has paid. */
export async function getPixChargeStatus(_state: AppState, _id: string): Promise<string> {
  throw new Error(NO_PROVIDER)
}
