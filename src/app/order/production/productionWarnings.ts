/** What the operator is told when the kitchen may not know of an order. The sale itself is finished. */

import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { classifyRequestError } from '@/fiscal/rules/classifyRequestError'
import { escapeHtml } from '@/helper/Function/text'
import { describePreSaleFailure } from '@/order/portal/preSaleFailures'

export const TELL_THE_KITCHEN = 'Avise o setor de preparo.'

/**
 * The text goes into the dialog as markup, with line breaks as tags, so callers must escape
 * whatever comes from an order or an answer before passing it in.
 */
export function warnWithResendHint(title: string, text: string): AppThunk {
  const hint = 'Depois, use "Enviar ao preparo" no menu do caixa para reenviar o pedido.'
  return dialogShow({ title, text: `${text}<br><br>${hint}` })
}

export function warnOrderNotSent(number: string, error: unknown): AppThunk {
  // Only a failure classified as a network error gets the offline wording with the order's number;
  // any other one gets an apology followed by the description of the error.
  const isOffline = classifyRequestError(error) === 'network_error'
  const text = isOffline
    ? `Sem internet: o pedido ${escapeHtml(number)} não foi enviado para o preparo.<br>${TELL_THE_KITCHEN}`
    : `Desculpe, houve uma falha ao enviar o pedido para o preparo.<br>Entre em contato com um funcionário para ajuda.<br><br>${describePreSaleFailure(error)}`
  return warnWithResendHint('Falha ao enviar pedido para preparo.', text)
}

/**
 * `reasons` arrives as one finished string, several already joined by semicolons, and is placed in
 * the middle of a sentence, so it must not be empty.
 */
export function warnPizzaWithoutKitchenOrder(number: string, reasons: string): AppThunk {
  return warnWithResendHint(
    'Pizza sem pedido na cozinha.',
    `A venda foi concluída, mas o pedido ${escapeHtml(number)} não foi enviado para a cozinha: ${escapeHtml(reasons)}.<br>${TELL_THE_KITCHEN}`,
  )
}
