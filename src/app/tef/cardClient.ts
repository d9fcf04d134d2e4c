import type { HelperSettings } from '@/type/HelperSettings'
import { type TefCardResult, TefError } from './TefCardResult'

export interface CardCharge {
  value: number
  installments: number
  /** The payment method's type. */
  type: string
  /** The coupon of a charge that stays open until its sale is stored. */
  coupon: string | null
}

export interface TefReversalResult {
  customer_print?: string | null
  store_print?: string | null
}

/** What the customer types on the PinPad himself. */
export type PinPadField = 'cpf' | 'pin'

/** What the terminal asks of any card client. */
export interface CardClient {
  charge(charge: CardCharge): Promise<TefCardResult>
  reverse(nsu: string, value: number): Promise<TefReversalResult>
  /** The charges that are still open. */
  held(): Promise<Record<string, unknown>[]>
  /** Confirms these open charges, or all of them, and undoes the others; answers the numbers of those undone. */
  finalize(confirm: string[] | 'all'): Promise<string[]>
  /** Waits for the digits that the customer types; the signal takes the question off the display. */
  readPinPad(field: PinPadField, signal: AbortSignal): Promise<string>
}

const LOOPBACK = new Set(['127.0.0.1', 'localhost', '[::1]'])

/** The card client of a model, or none when this terminal has none. */
export function getCardClient(settings: HelperSettings, model: string): CardClient | null {
  // Demo and tests have a card machine of their own on this computer; no other address charges a card.
  const { simulatorAddress } = settings.tef as { simulatorAddress?: string | null }
  if (!simulatorAddress || !LOOPBACK.has(new URL(simulatorAddress).hostname)) return null
  return connectCardSimulator(simulatorAddress, model)
}

function connectCardSimulator(address: string, model: string): CardClient {
  async function ask<Answer>(operation: string, request?: object, signal?: AbortSignal): Promise<Answer> {
    const response = await fetch(`${address}/${operation}`, {
      method: request ? 'POST' : 'GET',
      headers: { 'Content-Type': 'application/json' },
      body: request && JSON.stringify(request),
      signal,
    }).catch(() => {
      throw new TefError('A maquininha de cartão não respondeu. Confira nela se a cobrança foi feita.')
    })
    const answer = await response.json()
    if (!response.ok) throw new TefError(answer.message, answer.code)
    return answer
  }

  return {
    charge: charge => ask('charge', { ...charge, model }),
    reverse: (card_nsu, value) => ask('reverse', { card_nsu, value }),
    held: async () => (await ask<{ held: Record<string, unknown>[] }>('held')).held,
    finalize: async confirm => (await ask<{ undone: string[] }>('finalize', { confirm })).undone,
    readPinPad: async (field, signal) => (await ask<{ digits: string }>('read', { field }, signal)).digits,
  }
}
