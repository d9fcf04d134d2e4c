/*
 * Turns the codes and raw values of an iFood order into Portuguese text. The three code tables are
 * partial on purpose of their lookups: a code without an entry comes back unchanged, so an unknown
 * status shows as its own code and not as undefined.
 */
import { formatOrderTime } from '@/delivery/order/formatOrderTime'
import type { IFoodOrderRecord } from '@/type/database'
import type { IFoodOrderDetail } from './IFoodOrderDetail'

const STATUS_LABELS: Record<string, string> = {
  PLACED: 'Aguardando confirmação',
  CONFIRMED: 'Aguardando preparo',
  PREPARATION_STARTED: 'Em preparo',
  READY_TO_PICKUP: 'Pronto para retirada',
  DISPATCHED: 'Em trânsito',
  ARRIVED_AT_DESTINATION: 'Chegou ao destino',
  CONCLUDED: 'Concluído',
  CANCELLATION_REQUESTED: 'Cancelamento solicitado',
  CANCELLED: 'Cancelado',
}
const TYPE_LABELS: Record<string, string> = { DELIVERY: 'Entrega', TAKEOUT: 'Retirada', INDOOR: 'Mesa' }
const METHOD_LABELS: Record<string, string> = {
  CASH: 'Dinheiro',
  CREDIT: 'Crédito',
  DEBIT: 'Débito',
  VOUCHER: 'Voucher',
}

/**
 * Both conditions count: a row with locallyconcluded whose status is CANCELLED still reads
 * "Cancelado".
 */
export function getIFoodOrderStatusLabel({ status, locallyconcluded }: IFoodOrderRecord): string {
  return locallyconcluded && status === 'CONCLUDED' ? 'Concluído no PDV' : (STATUS_LABELS[status] ?? status)
}

export function getIFoodOrderTypeLabel(orderType: string): string {
  return TYPE_LABELS[orderType] ?? orderType
}

export function getIFoodPaymentMethodLabel(method: string): string {
  return METHOD_LABELS[method] ?? method
}

/** With the decimal comma: "0.512" would be read as five hundred and twelve. */
export function formatIFoodQuantity(quantity: number): string {
  // The locale's default keeps at most three decimals, so 0.512 gives "0,512" and 2 gives "2".
  return quantity.toLocaleString('pt-BR')
}

/** When a scheduled order is wanted; empty for one that is wanted at once. */
export function formatIFoodSchedule({ orderTiming, schedule }: IFoodOrderDetail): string {
  const { deliveryDateTimeStart: start, deliveryDateTimeEnd: end } = schedule
  // Only the end is required, because the date is taken from it; a null start still goes to
  // formatOrderTime. Callers test the empty result to leave out the notice of a scheduled order.
  if (orderTiming !== 'SCHEDULED' || !end) return ''
  const hour = (time: string | null) => formatOrderTime(time, 'HH[h]mm')
  return `Entre ${hour(start)} e ${hour(end)} de ${formatOrderTime(end, 'DD/MM/YYYY')}`
}

/** iFood's exchange asks who calls for the order's code. */
export function formatIFoodPhone({ customer: { phone } }: IFoodOrderDetail): string {
  return phone.localizer ? `${phone.number} (código ${phone.localizer})` : phone.number
}
