/*
 * Checks an evening of delivery orders by setting the marketplace's records against the terminals'
 * rows, the coupons and the kitchen tickets, and answers with one sentence per disagreement.
 * Documents and tickets are read once; each Portal order is then joined with them into a story,
 * and the checks look at nothing but that story. Nothing here waits, so billing, printing and
 * sending must have come to rest before the call. An empty list means that the books agree.
 */
import { hasPendingCancelRequest } from '../src/app/delivery/order/customerRequests'
import type { DocumentRecord, Food99OrderRecord, IFoodOrderRecord } from '../src/app/type/database'
import type { Portal } from '../standins/portal'
import type { Terminal } from '../test/terminal'

/** A cancellation may cross with a coupon that is being made. */
const TOLD_AFTER_MS = 10_000

type Row = Record<string, unknown>
type OrderRow = IFoodOrderRecord & Food99OrderRecord

/** What an order came to in the books of everybody who has to do with it. */
interface OrderStory {
  name: string
  id: string
  /** At the marketplace. */
  status: string
  /** Each terminal that has the order. */
  rows: OrderRow[]
  /**
   * Only documents that already have a number; one without it is no coupon yet.
   */
  coupons: DocumentRecord[]
  /**
   * Tickets with the name right before a line break, so that "Cliente 1" does not match the ticket
   * of "Cliente 12".
   */
  kitchenTickets: string[]
  documentId?: unknown
  /**
   * In milliseconds since the epoch; undefined when the caller knows of no cancellation.
   */
  cancelledAt: number | undefined
}

/** Each order has a customer of its own, whose name is on its document and on its kitchen tickets. */
export async function findEveningFaults(
  portal: Portal,
  terminals: readonly Terminal[],
  { sales, cancelledAt }: { sales: number; cancelledAt: ReadonlyMap<string, number> },
): Promise<string[]> {
  // All terminals go into one list, so an order billed on both checkouts shows up with two
  // coupons.
  const documents = (await Promise.all(terminals.map(terminal => terminal.rows<DocumentRecord>('document')))).flat()
  // latin1 turns each byte into one character, so the printer's control bytes cannot break the
  // text search.
  const tickets = (await portal.records('request')).flatMap(({ requesttype, input }) =>
    requesttype === 'printEscPos' ? [Buffer.from(String((input as Row).content), 'base64').toString('latin1')] : [],
  )
  const readStories = async (table: 'ifoodorder' | 'food99order') => {
    const stored = (await Promise.all(terminals.map(terminal => terminal.rows<OrderRow>(table)))).flat()
    // Starts from the Portal's orders: one that no terminal has gets empty rows and is reported,
    // while one that only a terminal has goes unnoticed.
    return (await portal.records(table)).map(({ orderId, status, detail, documentId }): OrderStory => {
      const { customer, receive_address } = detail as Record<string, Row | undefined>
      const name = String((receive_address ?? customer)?.name)
      return {
        name,
        id: String(orderId),
        status: String(status),
        rows: stored.filter(row => (row.idifoodorder ?? row.idfood99order) === orderId),
        coupons: documents.filter(document => document.customer_name === name && document.document_number),
        kitchenTickets: tickets.filter(ticket => ticket.includes(`${name}\n`)),
        documentId,
        cancelledAt: cancelledAt.get(String(orderId)),
      }
    })
  }
  const atCounter = documents.filter(document => document.document_number && !document.customer_name).length
  return [
    ...(atCounter === sales ? [] : [`${atCounter} cupons no balcão para ${sales} vendas`]),
    ...(await readStories('ifoodorder')).flatMap(story => [...findFaults(story), ...findKitchenFaults(story)]),
    ...(await readStories('food99order')).flatMap(story => [...findFaults(story), ...findPortalFaults(story)]),
  ]
}

/**
 * Without a cancellation the time is infinite, so no coupon can be late.
 */
function findFaults({ name, id, status, rows, coupons, cancelledAt = Number.POSITIVE_INFINITY }: OrderStory): string[] {
  const told = rows.map(row => row.status).join(' e ')
  // Excuses a missing coupon, but never a second one.
  const hasReason = status === 'CANCELLED' || rows.some(hasPendingCancelRequest)
  // Undefined and null both count as no coupon. Empty rows pass here, and the status check below
  // reports them.
  const linked = rows.every(({ iddocument }) => (iddocument ?? null) === (coupons[0]?.iddocument ?? null))
  // With a cancellation at 20:00:00, a coupon of 20:00:09 passes and one of 20:00:11 is late.
  const isLate = coupons.some(({ created }) => new Date(created).getTime() > cancelledAt + TOLD_AFTER_MS)
  return [
    ...(isLate ? ['cupom de um pedido que já estava cancelado'] : []),
    ...(rows.length > 0 && rows.every(row => row.status === status) ? [] : [`está ${status}, e aqui ${told}`]),
    ...(coupons.length === 1 || (coupons.length === 0 && hasReason) ? [] : [`${coupons.length} cupons`]),
    ...(linked ? [] : ['o pedido não tem o seu cupom']),
  ].map(fault => `${name} (${id}): ${fault}`)
}

/** Of the orders only the burgers are made in the kitchen. */
function findKitchenFaults({ name, id, status, rows, kitchenTickets }: OrderStory): string[] {
  const isToMake = status !== 'CANCELLED' && rows.some(({ detail }) => String(detail).includes('Hambúrguer'))
  // A second ticket is a fault for a cancelled order too; a missing one only where a burger had to
  // be made.
  const { length } = kitchenTickets
  return length > 1 || (isToMake && length === 0) ? [`${name} (${id}): ${length} vezes na cozinha`] : []
}

function findPortalFaults({ name, id, coupons, documentId }: OrderStory): string[] {
  return (documentId ?? null) === (coupons[0]?.iddocument ?? null) ? [] : [`${name} (${id}): o Portal não tem o cupom`]
}
