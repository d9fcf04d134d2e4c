import * as v from 'valibot'
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { playSound } from '@/helper/Function/playSound'
import { escapeHtml } from '@/helper/Function/text'
import { printPreSale } from '@/order/presale/printPreSale'
import { FilledText, Text } from '@/sync/client/answerShapes'
import { type RequestResult, readInput } from './remoteRequest'

const PedizapInput = v.object({
  identificator: FilledText,
  customerName: v.nullish(Text),
  idpresale: v.nullish(Text),
  autoPrint: v.optional(v.unknown()),
})

/** Announces a delivery order that the Portal took through Pedizap, and prints it when the store wants that. */
export function receivePedizapOrder(input: unknown): AppThunk<Promise<RequestResult>> {
  return async dispatch => {
    const { identificator, customerName, idpresale, autoPrint } = readInput(PedizapInput, input)
    playSound('notificationLong')
    const order = customerName ? `${identificator} — ${customerName}` : identificator
    showFastMessage(`Novo pedido Pedizap: ${escapeHtml(order)}`, 'info')
    if (autoPrint && idpresale) {
      await dispatch(printPreSale(idpresale, { presaletype: 'delivery', skipSaleSideEffects: true })).catch(error =>
        console.error('Erro ao imprimir o pedido do Pedizap:', error),
      )
    }
    return { output: { received: true } }
  }
}
