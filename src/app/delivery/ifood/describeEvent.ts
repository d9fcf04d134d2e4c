/*
 * Turns one iFood event into the changes for its order's row and the message for the operator,
 * without writing or showing anything itself. A code of the accepted order's course becomes the
 * status, a few others have effects of their own, and the rest is kept as the substatus while a
 * second lookup picks the message. The integration is used only inside the buttons of the
 * cancellation question, so iFood is asked for something only when one is pressed. Texts are HTML,
 * which is why values that come with the event are escaped before they go into one.
 */
import type { FastMessageType } from '@/core/notice/showFastMessage'
import type { DialogRequest } from '@/core/slices/dialogQueue'
import { escapeHtml } from '@/helper/Function/text'
import type { IFoodOrderRecord } from '@/type/database'
import type { IFoodEvent, IFoodIntegration } from './IFoodIntegration'

/** The course of an order that the store has accepted. */
export const MAIN_STATUSES = [
  'CONFIRMED',
  'PREPARATION_STARTED',
  'SEPARATION_STARTED',
  'READY_TO_PICKUP',
  'DISPATCHED',
  'CONCLUDED',
]

/** What an event changes on its order's row, and what the operator is told. */
export interface EventEffect {
  changes?: Partial<IFoodOrderRecord>
  toast?: [text: string, type: FastMessageType]
  dialog?: DialogRequest
}

/**
 * Wordings for the operator, by iFood's refusal code. A code without an entry is shown as it came.
 */
const DRIVER_REFUSALS: Record<string, string> = {
  SAFE_MODE_ON: 'Modo de segurança ativado',
  OFF_WORKING_SHIFT_POST: 'Fora do horário de trabalho',
  CLOSED_REGION: 'Região fechada',
  SATURATED_REGION: 'Região saturada',
}

export function describeEvent(ifood: IFoodIntegration, event: IFoodEvent, displayId: string): EventEffect {
  const { fullCode, metadata } = event
  const number = `<b>${escapeHtml(displayId)}</b>`
  // These codes are stored unchanged and silently. CANCELLED is kept out of the list because it
  // must also bring its reason.
  if (MAIN_STATUSES.includes(fullCode)) return { changes: { status: fullCode } }
  switch (fullCode) {
    case 'CANCELLED':
      return { changes: { status: fullCode, cancellationreason: metadata.CANCEL_CODE_DESCRIPTION } }
    case 'CONSUMER_PREPARATION_TIME_REQUESTED':
      return tell(
        'Solicitação sobre o tempo de preparo',
        `O cliente do pedido ${number} fez uma solicitação para que seja informado informações sobre o tempo de preparado do pedido.`,
      )
    case 'RECOMMENDED_PREPARATION_START':
      return tell(
        'Recomendação para iniciar preparo',
        `É recomendado o início do preparo do pedido ${number} para otimizar a retirada e entrega.`,
      )
    case 'REQUEST_DRIVER_AVAILABILITY':
      // With an empty effect the row keeps what an earlier answer wrote, and `metadata.quote` is
      // not touched when no driver is available.
      if (!metadata.available) return {}
      // The quote comes in hundredths: a value of 1250 is stored as 12.5.
      return { changes: { externaldriver_available: true, externaldriver_value: metadata.quote.final.value / 100 } }
    case 'REQUEST_DRIVER_SUCCESS':
      return {
        changes: { externaldriver_confirmed: true },
        toast: [`Entregador externo confirmado para o pedido ${number}.`, 'success'],
      }
    case 'REQUEST_DRIVER_FAILED': {
      // Escaping comes after the fallback, so an unknown code taken straight from the event is
      // covered too.
      const reason = escapeHtml(DRIVER_REFUSALS[metadata.rejectReason] ?? metadata.rejectReason)
      const text = `Falha ao requisitar entregador externo para o pedido ${number}.<br>Motivo: ${reason}`
      return { changes: { externaldriver_confirmed: false }, ...tell('Falha ao requisitar entregador', text) }
    }
    default:
      // The status stays as it is here. A customer's request to cancel, for instance, is noted as
      // the substatus while the order remains CONFIRMED until a CANCELLED event arrives.
      return { changes: { substatus: fullCode }, ...describeSubstatus(ifood, event, number) }
  }
}

/**
 * Picks only the message, since the caller has already put the code into the changes. `number` is
 * ready HTML, escaped and in bold, and must not be escaped again.
 */
function describeSubstatus(
  ifood: IFoodIntegration,
  { fullCode, metadata, orderId }: IFoodEvent,
  number: string,
): EventEffect {
  switch (fullCode) {
    case 'ORDER_PATCHED':
      return { toast: [`Os itens do pedido ${number} foram alterados pelo cliente.`, 'warning'] }
    case 'ASSIGN_DRIVER':
      return { toast: [`Entregador alocado para a entrega do pedido ${number}.`, 'info'] }
    case 'GOING_TO_ORIGIN':
      return { toast: [`Entregador a caminho para retirar o pedido ${number}.`, 'info'] }
    case 'ARRIVED_AT_ORIGIN':
      return { toast: [`Entregador chegou para retirar o pedido ${number}.`, 'info'] }
    case 'PICKUP_AREA_ASSIGNED':
      return tell(
        'Cliente aguardando o pedido',
        `O cliente do pedido ${number} está aguardando na vaga especial para retirar o pedido.`,
      )
    case 'CONSUMER_CANCELLATION_REQUESTED':
      return {
        dialog: {
          needsChoice: true,
          title: 'Cliente cancelou pedido',
          text: `O pedido ${number} foi cancelado pelo cliente.<br>Motivo: ${escapeHtml(metadata.CANCEL_REASON)}<br><br>Você pode aceitar ou negar o cancelamento.<br>Caso seja negado, o iFood decidirá se o pedido será cancelado ou não.`,
          buttons: [
            {
              text: 'Negar ',
              color: 'danger',
              icon: 'thumbs-down',
              // The order's id is bound when the dialog is described, so the answer goes to this
              // order whichever one is selected at the time of the click.
              onClick: () => ifood.apiDenyCancellation(String(orderId)),
            },
            {
              text: 'Aceitar cancelamento',
              color: 'success',
              icon: 'thumbs-up',
              onClick: () => ifood.apiAcceptCancellation(String(orderId)),
            },
          ],
        },
      }
    case 'CONSUMER_CANCELLATION_ACCEPTED':
      return { toast: [`Pedido ${number} foi cancelado com sucesso!`, 'success'] }
    case 'CONSUMER_CANCELLATION_DENIED':
      return { toast: [`Cancelamento do pedido ${number} foi negado com sucesso!`, 'success'] }
    case 'CANCELLATION_REQUEST_FAILED':
      return tell(
        'Cancelamento negado',
        `O cancelamento do pedido ${number} foi negado pelo iFood.<br>Motivo: ${escapeHtml(metadata.CANCELLATION_REQUEST_FAILED_REASON)}`,
      )
    // A code unknown here tells the operator nothing, yet it still reaches the row as its
    // substatus.
    default:
      return {}
  }
}

/**
 * Builds a plain notice without buttons of its own. Callers must escape what they put into the
 * text.
 */
function tell(title: string, text: string): EventEffect {
  return { dialog: { title, text } }
}
