/** One book of orders stands behind iFood's own API, and behind what the Portal relays of iFood and 99Food. */

import { randomUUID } from 'node:crypto'
import type { PortalState } from '../PortalState'
import type { Row } from '../tables'
import { scriptFood99Order } from './food99Orders'
import { DEMO_MERCHANT, scriptIFoodOrder } from './ifoodOrders'

const IFOOD_STATUSES = [
  'PLACED',
  'CONFIRMED',
  'PREPARATION_STARTED',
  'SEPARATION_STARTED',
  'READY_TO_PICKUP',
  'DISPATCHED',
  'CONCLUDED',
  'CANCELLED',
]
const IN_THE_KITCHEN = ['CONFIRMED', 'PREPARATION_STARTED']
const OPEN = IFOOD_STATUSES.slice(0, -2)

/** In which statuses the store may do something at iFood, and the events that follow. */
const IFOOD_ACTIONS: Record<string, [allowedIn: string[], ...events: string[]] | undefined> = {
  confirm: [['PLACED'], 'CONFIRMED'],
  startPreparation: [['CONFIRMED'], 'PREPARATION_STARTED'],
  readyToPickup: [IN_THE_KITCHEN, 'READY_TO_PICKUP'],
  dispatch: [IN_THE_KITCHEN, 'DISPATCHED'],
  requestCancellation: [OPEN, 'CANCELLED'],
  acceptCancellation: [OPEN, 'CONSUMER_CANCELLATION_ACCEPTED', 'CANCELLED'],
  denyCancellation: [OPEN, 'CONSUMER_CANCELLATION_DENIED'],
}

const IFOOD_REASONS = [
  { cancelCodeId: '501', description: 'Problemas de sistema' },
  { cancelCodeId: '503', description: 'Item indisponível' },
  { cancelCodeId: '509', description: 'Dificuldades internas do restaurante' },
]

/** Places a scripted order and answers its id. The changes go over the fields of its detail. */
export function placeOrder(state: PortalState, number: string, changes: Row = {}): string {
  const orderId = randomUUID()
  const ifood = scriptIFoodOrder(number, orderId, state.now())
  const food99 = scriptFood99Order(number, orderId, state.now())
  if (ifood) {
    state.tables.put('ifoodorder', orderId, { ...ifood, orderId, detail: { ...ifood.detail, ...changes } })
    addIFoodEvent(state, orderId, { fullCode: 'PLACED' })
  } else if (food99) {
    const isConfirmed = state.settings.of('').settings.food99?.autoConfirm !== false
    const confirmed = isConfirmed && { status: 'CONFIRMED', confirmation: 'CONFIRMED' }
    changeFood99Order(state, orderId, { ...food99, ...confirmed, detail: { ...food99.detail, ...changes } })
  } else throw new Error(`Unknown order: ${number}`)
  return orderId
}

/** What happens to an order at the marketplace: an event at iFood, changed fields at 99Food. */
export function addOrderEvent(state: PortalState, orderId: string, event: Row): void {
  if (state.tables.get('food99order', orderId)) changeFood99Order(state, orderId, event)
  else addIFoodEvent(state, orderId, event)
}

export function addIFoodEvent(state: PortalState, orderId: string, fields: Row): void {
  const id = randomUUID()
  state.tables.put('ifoodevent', id, {
    id,
    orderId,
    merchantId: DEMO_MERCHANT.id,
    createdAt: state.now().toISOString(),
    ...fields,
  })
  const known = state.tables.get('ifoodorder', orderId)
  if (!known) return
  const order = { ...known, status: IFOOD_STATUSES.includes(String(fields.fullCode)) ? fields.fullCode : known.status }
  state.tables.put('ifoodorder', orderId, order)
  for (const iddevice of listTerminals(state)) {
    if (state.settings.of(iddevice).settings.ifood?.operationType !== 'grocery') continue
    state.queueRequest({ type: 'ifoodOrder', iddevice, orderId, status: order.status, detail: getRelayedDetail(order) })
  }
}

/** The Portal sends a grocery order with its bag inside. */
export function getRelayedDetail({ detail, bag }: Row): Row {
  return { ...(detail as Row), virtualBag: bag }
}

/** Answers why iFood refuses the action; null when it was done. */
export function actAtIFood(state: PortalState, orderId: string, action: string, data: Row): string | null {
  const status = String(state.tables.get('ifoodorder', orderId)?.status)
  const [allowedIn = [], ...events] = IFOOD_ACTIONS[action] ?? []
  if (!allowedIn.includes(status)) return `O pedido não aceita a ação ${action} no estado ${status}.`
  for (const fullCode of events)
    addIFoodEvent(state, orderId, { fullCode, metadata: { CANCEL_CODE_DESCRIPTION: data.reason } })
  return null
}

export function listIFoodReasons(order: Row | undefined): { httpcode: number; reasons?: Row[]; message?: string } {
  if (!order) return { httpcode: 404, message: 'Order not found' }
  if (order.status === 'CANCELLED') return { httpcode: 400, message: `Order ${order.orderId} is already cancelled` }
  return order.status === 'CONCLUDED' ? { httpcode: 204 } : { httpcode: 200, reasons: IFOOD_REASONS }
}

/** Changes a 99Food order and tells the store's terminals, but for one that knows already. */
export function changeFood99Order(state: PortalState, orderId: string, changes: Row, except?: string): void {
  const order = { ...state.tables.get('food99order', orderId), ...changes, orderId }
  state.tables.put('food99order', orderId, order)
  for (const iddevice of listTerminals(state)) {
    if (iddevice !== except) state.queueRequest({ type: 'food99Order', iddevice, input: order })
  }
}

function listTerminals(state: PortalState): string[] {
  return state.tables.list('device').map(device => String(device.iddevice))
}
