/*
 * Answers the terminals' calls about 99Food orders: what the store does with an order, what is
 * known of it, and which terminal may emit its document. Orders live in `food99order` and are
 * changed through `changeFood99Order`, while `food99claim` holds at most one claim per order. A
 * terminal claims the order, registers the id of its attempt, and then either links the document
 * or releases the claim. Most handlers first take off a document whose fiscal row is cancelled, so
 * a cancellation made on the fiscal side opens the order for billing again.
 */
import { type Paths, Refusal } from '../answer'
import { asList } from '../asList'
import { changeFood99Order } from '../marketplace/orderBook'
import { formatTime, type PortalState, parseTime } from '../PortalState'
import type { Row } from '../tables'

/** A claim can be taken from a terminal that has been silent for so long. */
const SILENCE_MS = 180_000

/**
 * `describeReason` looks these ids up when an order is cancelled, so the list offered and the text
 * stored stay in step.
 */
const REASONS = [
  { id: 1010, description: 'Item esgotado', merchantDeliveryOnly: false },
  { id: 1050, description: 'Sem entregador disponível', merchantDeliveryOnly: true },
  { id: 1080, description: 'Outro motivo', merchantDeliveryOnly: false },
]

const IN_THE_STORE = ['CONFIRMED', 'READY']
const OPEN = ['NEW', ...IN_THE_STORE]
/**
 * Keeps the fields of the customer's request and replaces its status. Without a request, the
 * result holds the status alone.
 */
const answered = (request: unknown, status: string) => ({ ...(request as Row), status })

/** In which statuses the store may do something (null: in any), and what it changes. */
const ACTIONS: Record<string, [allowedIn: string[] | null, change: (order: Row, data: Row) => Row] | undefined> = {
  confirm: [['NEW'], () => ({ status: 'CONFIRMED', confirmation: 'CONFIRMED' })],
  ready: [['CONFIRMED'], () => ({ status: 'READY' })],
  delivered: [IN_THE_STORE, () => ({ status: 'DELIVERED' })],
  payConfirm: [null, () => ({})],
  cancel: [OPEN, (_order, data) => ({ status: 'CANCELLED', cancellationReason: describeReason(data) })],
  acceptCancellation: [
    null,
    order => ({ status: 'CANCELLED', cancelRequest: answered(order.cancelRequest, 'ACCEPTED') }),
  ],
  denyCancellation: [null, order => ({ cancelRequest: answered(order.cancelRequest, 'DENIED') })],
  acceptRefund: [null, order => ({ refundRequest: answered(order.refundRequest, 'ACCEPTED') })],
  denyRefund: [null, order => ({ refundRequest: answered(order.refundRequest, 'DENIED') })],
  cancelItems: [IN_THE_STORE, (order, data) => ({ detail: withoutItems(order.detail as Row, asList(data.items)) })],
}

export const food99: Paths = {
  'POST /food99/order-action': (state, { fields }) => {
    const order = getOrder(state, fields.orderId)
    // An unknown action falls back to an empty array, which leaves `change` undefined and gets
    // refused. When `allowedIn` is null the optional call yields undefined, not false, so the
    // action passes in any status.
    const [allowedIn, change] = ACTIONS[String(fields.action)] ?? []
    if (!change || allowedIn?.includes(String(order.status)) === false) {
      throw new Refusal(422, `O pedido não aceita a ação ${fields.action} no estado ${order.status}.`)
    }
    // Any accepted action clears the last error. For `payConfirm`, whose change is empty, that is
    // the whole effect here.
    changeFood99Order(state, String(order.orderId), {
      errorMessage: null,
      ...change(order, (fields.data || {}) as Row),
    })
    return {}
  },

  'POST /food99/cancellation-reasons': () => ({ reasons: REASONS }),

  'POST /food99/order-detail': (state, { fields }) => {
    const order = state.tables.get('food99order', fields.orderId)
    return order
      ? { httpcode: 200, detail: order.detail }
      : { httpcode: 404, message: 'Pedido não encontrado na 99Food.' }
  },

  'POST /food99/order-status': (state, { fields }) => {
    // Has to run before the order is read, or the answer would still name the cancelled document.
    forgetCancelledDocument(state, fields.orderId)
    const order = state.tables.get('food99order', fields.orderId)
    if (!order) return { known: false }
    const { status, confirmation, concludedWithoutFood99 = false, documentId, documentDevice } = order
    return { known: true, status, confirmation, concludedWithoutFood99, documentId, documentDevice }
  },

  /** Only the terminal that holds an order's claim emits its coupon, under the attempt that is registered here. */
  'POST /food99/order-document-claim': (state, { fields, iddevice }) => {
    const { orderId, documentId, documentDevice } = getOrder(state, fields.orderId)
    // A linked document settles the matter before claims are looked at, even for the terminal that
    // holds the claim.
    if (documentId) return { claimed: false, reason: 'emitted', documentId, ...nameTerminal(state, documentDevice) }
    const held = state.tables.get('food99claim', orderId)
    // Taking over needs three things at once: `force` sent as the text 'true', a claim without a
    // registered attempt, and a holder that has been silent long enough. A registered attempt
    // blocks it, because a document may already exist under that id.
    const mayTakeOver = fields.force === 'true' && !held?.documentAttempt && isSilent(state, held?.iddevice)
    if (held && held.iddevice !== iddevice && !mayTakeOver) {
      return { ...held, claimed: false, reason: 'claimed', ...nameTerminal(state, held.iddevice) }
    }
    const now = formatTime(state.now())
    // A terminal that repeats its own claim keeps the time and the attempt. A takeover starts a
    // fresh claim instead.
    const claim: Row = held?.iddevice === iddevice ? { ...held } : { orderId, iddevice, claimedAt: now }
    // The first attempt id stays. If the claim holds A and its terminal now sends B, the answer
    // still carries A.
    if (fields.documentId && !claim.documentAttempt)
      Object.assign(claim, { documentAttempt: fields.documentId, documentAttemptAt: now })
    state.tables.put('food99claim', String(orderId), claim)
    return { ...claim, claimed: true }
  },

  'POST /food99/order-document-release': (state, { fields, iddevice }) => {
    const held = state.tables.get('food99claim', fields.orderId)
    // If the document of the attempt has arrived after all, the order is linked to it in the
    // holder's name, whichever terminal is calling. The check below then reports it as linked
    // instead of releasing the claim.
    if (held && state.tables.get('document', held.documentAttempt))
      linkDocument(state, fields.orderId, held.documentAttempt, String(held.iddevice))
    const { documentId, documentDevice } = getOrder(state, fields.orderId)
    if (documentId) return { released: false, linked: true, documentId, documentDevice }
    // The caller must hold the claim and, once an attempt is registered, name that same attempt.
    const isOwn =
      held?.iddevice === iddevice && (!held.documentAttempt || held.documentAttempt === fields.documentAttempt)
    if (!isOwn) return { released: false, linked: false, documentAttempt: held?.documentAttempt }
    state.tables.remove('food99claim', String(fields.orderId))
    return { released: true, linked: false }
  },

  'POST /food99/order-document': (state, { fields, iddevice }) => {
    linkDocument(state, fields.orderId, fields.documentId, iddevice)
    const { documentId, documentDevice } = getOrder(state, fields.orderId)
    // `linkDocument` leaves an existing link alone, so this is true for a repeat with the same
    // document and false when another one was linked first.
    return { linked: documentId === fields.documentId, documentId, documentDevice }
  },
}

function getOrder(state: PortalState, orderId: unknown): Row {
  forgetCancelledDocument(state, orderId)
  const order = state.tables.get('food99order', orderId)
  if (!order) throw new Refusal(422, 'Pedido da 99Food não encontrado.')
  return order
}

/** Takes a cancelled coupon off its order, which any terminal can then bill again. */
function forgetCancelledDocument(state: PortalState, orderId: unknown): void {
  const order = state.tables.get('food99order', orderId)
  if (!order || state.tables.get('fiscal', order.documentId)?.fiscalstatus !== 'cancelled') return
  // The claim has to go as well, since its registered attempt would keep other terminals from
  // taking over.
  state.tables.remove('food99claim', String(orderId))
  changeFood99Order(state, String(orderId), { documentId: null, documentDevice: null })
}

/** Links an order to its document, unless it has one already. */
function linkDocument(state: PortalState, orderId: unknown, documentId: unknown, iddevice: string): void {
  if (getOrder(state, orderId).documentId) return
  changeFood99Order(state, String(orderId), { documentId, documentDevice: iddevice }, iddevice)
}

function nameTerminal(state: PortalState, iddevice: unknown): Row {
  return { documentDevice: iddevice, documentDeviceName: state.tables.get('device', iddevice)?.nickname }
}

function isSilent(state: PortalState, iddevice: unknown): boolean {
  // Searches the call log from its end, so the last matching entry counts. Exactly 180 seconds is
  // not yet silence.
  const lastCall = state.calls.findLast(call => call.fields.iddevice === iddevice)
  return state.now().getTime() - parseTime(lastCall?.time) > SILENCE_MS
}

function describeReason({ reasonId, reason }: Row): string {
  // Id 1010 with the text 'sem pão' gives 'Item esgotado: sem pão'. An unknown id leaves the text
  // alone, and with neither the result is empty.
  return [REASONS.find(({ id }) => id === Number(reasonId))?.description, reason].filter(Boolean).join(': ')
}

/** 99Food prices the order anew: what was cancelled leaves its line and what the customer pays. */
function withoutItems(detail: Row, cancelled: Row[]): Row {
  // Shared by all levels of the recursion below, so sub-items add to the same sum as the items
  // above them.
  let refund = 0
  const reduce = (items: unknown): Row[] =>
    asList(items).flatMap(item => {
      // An item that the cancellation does not name loses 0 and keeps its price.
      const amount =
        Number(item.amount) - Number(cancelled.find(({ mduId }) => mduId === item.mdu_id)?.cancelAmount ?? 0)
      // The price shrinks in proportion and is rounded to a whole number. With amount 3 and total
      // 1000, cancelling 1 leaves 2 at 667 and adds 333 to the refund.
      const total_price = Math.round((Number(item.total_price) * amount) / Number(item.amount))
      refund += Number(item.total_price) - total_price
      const sub_item_list = reduce(item.sub_item_list)
      // An item with nothing left disappears, and what remains of its sub-items takes its place in
      // the list.
      return amount > 0 ? [{ ...item, amount, total_price, sub_item_list }] : sub_item_list
    })
  const order_items = reduce(detail.order_items)
  const price = detail.price as Row
  return {
    ...detail,
    order_items,
    price: { ...price, customer_need_paying_money: Number(price.customer_need_paying_money) - refund },
  }
}
