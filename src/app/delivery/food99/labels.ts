/*
 * Turns order codes and amounts into the Portuguese texts shown to the cashier. Status, fleet and
 * payment labels are looked up or composed from a row or a normalized order, while money, numbers
 * and times go through shared formatters. Nothing here changes an order.
 */
import { formatOrderTime } from '@/delivery/order/formatOrderTime'
import { formatMoney, formatNumber } from '@/helper/Function/numbers'
import type { Food99OrderRecord } from '@/type/database'
import { FOOD99, type Food99Order, type Food99OrderItem, MERCHANT } from './normalizeFood99Order'

const STATUS_LABELS: Record<string, string> = {
  NEW: 'Aguardando confirmação',
  CONFIRMED: 'Confirmado / em separação',
  READY: 'Pronto',
  DELIVERED: 'Entregue',
  CONCLUDED: 'Concluído',
  CANCELLED: 'Cancelado',
}
const FLEET_LABELS: Record<string, string> = { [FOOD99]: 'Frota da 99', [MERCHANT]: 'Loja' }

/**
 * An unknown status is shown as its raw code, and null as an empty text.
 */
export function getFood99StatusLabel(status: string | null): string {
  return STATUS_LABELS[status ?? ''] ?? status ?? ''
}

/**
 * The special cases must come before the plain label: a local conclusion and an expired
 * confirmation would otherwise read like the ordinary CONCLUDED and NEW.
 */
export function getFood99OrderStatusLabel(row: Food99OrderRecord): string {
  if (row.locallyconcluded && row.status === 'CONCLUDED') return 'Concluído no PDV'
  if (row.status === 'NEW' && row.confirmation === 'EXPIRED') return 'Prazo de confirmação vencido'
  // Is false or empty when there is no deadline to show, and then the parenthesis is left out.
  const deadline = row.status === 'NEW' && formatOrderTime(row.confirmationdeadline, 'HH:mm')
  return getFood99StatusLabel(row.status) + (deadline ? ` (até ${deadline})` : '')
}

export function getFood99FleetLabel(deliveryType: string): string {
  return FLEET_LABELS[deliveryType] ?? 'Não informado'
}

export function getFood99PaymentLabel({ payments }: Food99Order): string {
  if (!payments.cashOnDelivery) return 'Pago no app'
  return `Dinheiro na entrega${payments.changeFor > 0 ? ` (troco para ${formatMoney(payments.changeFor)})` : ''}`
}

/**
 * Any delivery type other than the fleet's gets the store's own fee, an unknown one included.
 */
export function getFood99DeliveryFee({ deliveryType, total }: Food99Order): [label: string, value: number] {
  return deliveryType === FOOD99
    ? ['Entrega (cobrada pela 99)', total.deliveryFeeCharged]
    : ['Taxa de entrega', total.deliveryFee]
}

/**
 * Weights get three decimals, down to the gram; other units are shown as whole numbers.
 */
export function formatFood99Quantity({ quantity, unit }: Food99OrderItem): string {
  return `${formatNumber(quantity, unit === 'Kg' ? 3 : 0)} ${unit}`
}
