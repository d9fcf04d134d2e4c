import type { AppState } from '@/core/store'

export interface PixCharge {
  id: string
  /** The QR code as Base64 PNG data. */
  qrcode: string
  /** The code that the customer copies and pastes. */
  qrcode_address: string
}

const UNAVAILABLE = 'O Pix pelo provedor ainda não está disponível neste caixa. Escolha outra forma de pagamento.'

/** Asks the store's Pix provider for a charge; this terminal has no connection to it yet. */
export async function createPixCharge(_state: AppState, _value: number): Promise<PixCharge> {
  throw new Error(UNAVAILABLE)
}

export async function getPixChargeStatus(_state: AppState, _id: string): Promise<string> {
  throw new Error(UNAVAILABLE)
}
