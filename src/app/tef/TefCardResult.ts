import { getErrorMessage } from '@/helper/Function/errors'
import { escapeHtml } from '@/helper/Function/text'
import type { CardCharge } from '@/type/CardCharge'

/** What a TEF client returns for a charge. */
export interface TefCardResult extends CardCharge {
  customer_print?: string | null
  store_print?: string | null
  /** "01" debit, "02" credit, "03" voucher. */
  card_modality?: string | null
  card_installments?: number | null
  card_institution_name?: string | null
  /** The whole reply, where a charge came without NSU: the error report shows it. */
  raw_response?: string
}

/** A failed charge; payments tell a cancelled Pix from the others by its code. */
export class TefError extends Error {
  override name = 'TefError'

  constructor(
    message: string,
    readonly code?: string,
  ) {
    super(message)
  }
}

/** A charge or a reversal was asked for, and its client never said whether it was done. */
export class UnansweredError extends TefError {}

/** Why a card operation failed, as markup: a client writes its own, whatever else failed is plain text in lines. */
export function describeTefFailure(error: unknown): string {
  const message = getErrorMessage(error)
  return error instanceof TefError ? message : message.split('<br/>').map(escapeHtml).join('<br/>')
}

/** The card was charged, but its client never acknowledged the confirmation: the charge may well stand. */
export class UnconfirmedChargeError extends UnansweredError {
  constructor(
    message: string,
    readonly result: TefCardResult,
  ) {
    super(message)
  }
}
