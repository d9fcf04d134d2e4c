/**
 * The power, or the card client's patience, may end between a reversal and its answer. Asked for again it is refused for
 * ever, and only the card client's own records tell that the money went back.
 */

import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { formatMoney } from '@/helper/Function/numbers'
import { reportError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import type { DocumentPaymentRecord } from '@/type/database'
import { notePaymentReturned } from './notePaymentReturned'

export const NOT_REVERSED = 'Houve uma falhar ao cancelar o pagamento.'

/** Refused, and it was no first try. */
export class RepeatedReversalError extends Error {
  override name = 'RepeatedReversalError'

  constructor(
    readonly payment: DocumentPaymentRecord,
    message: string,
  ) {
    super(message)
  }
}

/** The operator looks it up; a charge that went back no longer keeps its document from being cancelled. */
export function askAboutReversal({ payment, message }: RepeatedReversalError, cancelAgain: () => unknown): AppThunk {
  const card = `${formatMoney(payment.total_payment)}, NSU ${payment.card_nsu}`
  const goOn = async () => {
    await notePaymentReturned(payment)
    reportError('medium', 'tef', `Estorno confirmado pelo operador, sem resposta do TEF: ${card}`)
    await cancelAgain()
  }
  return dialogShow({
    title: 'Houve uma falha',
    text: `${escapeHtml(message)}<br>O estorno deste cartão (${escapeHtml(card)}) já tinha sido pedido antes. Confira no menu administrativo do TEF: se ele já foi feito, o cancelamento pode continuar.`,
    buttons: [
      // First, so that Enter presses it, too.
      { text: 'Ok', color: 'success', icon: 'check', hotkey: 'escape' },
      { text: 'Cartão já estornado', color: 'warning', icon: 'credit-card', onClick: goOn },
    ],
  })
}
