/** What the operator is told when the kitchen may not know of an order. The sale itself is finished. */

import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { classifyRequestError } from '@/fiscal/rules/classifyRequestError'
import { escapeHtml } from '@/helper/Function/text'
import { describePreSaleFailure } from '@/order/portal/preSaleFailures'
import { isRefusal } from './kitchenOrders'

export const TELL_THE_KITCHEN = 'Avise o setor de preparo.'

export function warnWithResendHint(title: string, text: string): AppThunk {
  const hint = 'Depois, use "Enviar ao preparo" no menu do caixa para reenviar o pedido.'
  return dialogShow({ title, text: `${text}<br><br>${hint}` })
}

/** Without `sendNow` the order goes by itself, unless the Portal refused it: the kitchen must not be told of it as well. */
export function warnOrderNotSent(
  identificator: string | null | undefined,
  error: unknown,
  sendNow?: () => unknown,
): AppThunk {
  const number = escapeHtml(identificator ?? 'desta venda')
  const title = 'Falha ao enviar pedido para preparo.'
  const text =
    classifyRequestError(error) === 'network_error'
      ? `Sem internet: o pedido ${number} não foi enviado para o preparo.`
      : `Desculpe, houve uma falha ao enviar o pedido para o preparo.<br>Entre em contato com um funcionário para ajuda.<br><br>${describePreSaleFailure(error)}`
  if (isRefusal(error)) return warnWithResendHint(title, text)
  if (!sendNow) {
    const hint =
      'O caixa tenta de novo sozinho por 30 minutos. Depois disso, use "Enviar ao preparo" no menu do caixa para enviar o pedido.'
    return dialogShow({ title, text: `${text}<br><br>${hint}` })
  }
  return dialogShow({
    title,
    text: `${text}<br><br>Se a cozinha não recebeu o pedido, toque em "Enviar agora".`,
    buttons: [
      { text: 'Enviar agora', color: 'primary', icon: 'paper-plane', onClick: sendNow },
      { text: 'Ok', color: 'success', icon: 'check', hotkey: 'enter' },
    ],
  })
}

export function warnPizzaWithoutKitchenOrder(number: string, reasons: string): AppThunk {
  return warnWithResendHint(
    'Pizza sem pedido na cozinha.',
    `A venda foi concluída, mas o pedido ${escapeHtml(number)} não foi enviado para a cozinha: ${escapeHtml(reasons)}.<br>${TELL_THE_KITCHEN}`,
  )
}
