import type { FastMessageType } from '@/core/notice/showFastMessage'
import type { DialogRequest } from '@/core/slices/dialogQueue'
import { pendingRequest, withAnswer } from '@/delivery/order/customerRequests'
import { escapeHtml } from '@/helper/Function/text'
import type { IFoodOrderRecord } from '@/type/database'
import { MAIN_STATUSES } from './appliedEvents'
import type { IFoodEvent } from './IFoodIntegration'

/** What an event changes on its order's row, and what the operator is told. */
export interface EventEffect {
  changes?: Partial<IFoodOrderRecord>
  toast?: [text: string, type: FastMessageType, duration?: number]
  dialog?: DialogRequest
}

/** The kitchen may be at work on the order. */
const CANCELLED_NOTICE_MS = 10_000

const DRIVER_REFUSALS: Record<string, string> = {
  SAFE_MODE_ON: 'Modo de segurança ativado',
  OFF_WORKING_SHIFT_POST: 'Fora do horário de trabalho',
  CLOSED_REGION: 'Região fechada',
  SATURATED_REGION: 'Região saturada',
}

export function describeEvent(event: IFoodEvent, displayId: string): EventEffect {
  const { fullCode, metadata } = event
  const number = `<b>${escapeHtml(displayId)}</b>`
  if (MAIN_STATUSES.includes(fullCode)) return { changes: { status: fullCode } }
  switch (fullCode) {
    case 'CANCELLED':
      return {
        changes: { status: fullCode, cancellationreason: metadata.CANCEL_CODE_DESCRIPTION },
        toast: [`Pedido ${number} do iFood foi cancelado.`, 'warning', CANCELLED_NOTICE_MS],
      }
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
      if (!metadata.available) return {}
      return { changes: { externaldriver_available: true, externaldriver_value: metadata.quote.final.value / 100 } }
    case 'REQUEST_DRIVER_SUCCESS':
      return {
        changes: { externaldriver_confirmed: true },
        toast: [`Entregador externo confirmado para o pedido ${number}.`, 'success'],
      }
    case 'REQUEST_DRIVER_FAILED': {
      const reason = escapeHtml(DRIVER_REFUSALS[metadata.rejectReason] ?? metadata.rejectReason)
      const text = `Falha ao requisitar entregador externo para o pedido ${number}.<br>Motivo: ${reason}`
      return { changes: { externaldriver_confirmed: false }, ...tell('Falha ao requisitar entregador', text) }
    }
    default: {
      const { changes, ...notice } = describeSubstatus(event, number)
      return { changes: { substatus: fullCode, ...changes }, ...notice }
    }
  }
}

function describeSubstatus({ fullCode, metadata }: IFoodEvent, number: string): EventEffect {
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
      return { changes: { cancelrequest: JSON.stringify(pendingRequest(metadata.CANCEL_REASON)) } }
    case 'CONSUMER_CANCELLATION_ACCEPTED':
      return {
        changes: { cancelrequest: withAnswer(null, true) },
        toast: [`Pedido ${number} foi cancelado com sucesso!`, 'success'],
      }
    case 'CONSUMER_CANCELLATION_DENIED':
      return {
        changes: { cancelrequest: withAnswer(null, false) },
        toast: [`Cancelamento do pedido ${number} foi negado com sucesso!`, 'success'],
      }
    case 'CANCELLATION_REQUEST_FAILED':
      return tell(
        'Cancelamento negado',
        `O cancelamento do pedido ${number} foi negado pelo iFood.<br>Motivo: ${escapeHtml(metadata.CANCELLATION_REQUEST_FAILED_REASON)}`,
      )
    default:
      return {}
  }
}

function tell(title: string, text: string): EventEffect {
  return { dialog: { title, text } }
}
