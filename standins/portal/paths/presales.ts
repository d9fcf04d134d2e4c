/*
 * Keeps the open presales that several terminals share: opening, listing, changing, merging and
 * closing them, and having the kitchen print their new lines. Every write ends in `storePreSale`,
 * which works out the totals and files a copy of lines and payments under the current stamp.
 * Writes that go through `touch` get a new stamp, so a terminal still holding the old one is
 * refused by `requireCurrent`. Writes that call `storePreSale` directly keep the stamp and do not
 * disturb the other terminals. `reconcile` relies on the filed copies to tell what was added after
 * a terminal last read the presale.
 */
import { randomUUID } from 'node:crypto'
import { type Handler, type Paths, type PortalRequest, Refusal } from '../answer'
import { asList } from '../asList'
import { formatTime, type PortalState } from '../PortalState'
import { readTypes } from '../readTypes'
import type { Row } from '../tables'
import { isNewLine, printOnProductionPlaces } from './production'

/** A presale with its lines and payments, which the lists leave out. */
type PreSale = Row & { idpresale: string; products: Row[]; payments: Row[] }

export const presales: Paths = {
  'GET /presale/list': (state, request) => ({ presale: findPreSales(state, request).map(withoutRows) }),

  'GET /presale/count': (state, request) => ({ count: findPreSales(state, request).length }),

  'GET /presale/load': (state, { fields }) => {
    // The lists are taken out and put back explicitly, and `creation` is also sent under the name
    // `created`.
    const { products, payments, ...preSale } = requirePreSale(state, fields.idpresale)
    const customer = state.tables.get('customer', preSale.idcustomer)
    return { presale: { ...preSale, created: preSale.creation, customer: customer ?? null, products, payments } }
  },

  'POST /presale/insert': (state, request) => ({ presale: withoutRows(openPreSale(state, request)) }),

  'POST /presale/update': (state, { fields }) => {
    // Comes before anything else, so a write based on an outdated presale is refused without a
    // trace.
    const known = requireCurrent(state, fields.idpresale, fields.lastUpdate)
    const { products, payments, ...data } = readTypes(fields.data ?? {}) as Row
    // A whole save replaces both lists; any other write changes only what it names.
    const isWhole = fields.forcePrint !== undefined
    // The mere presence of `forcePrint` makes the save a whole one, even when it says 'false'. Its
    // value matters only later, for the printing.
    const saved = {
      ...known,
      ...data,
      products:
        products === undefined && !isWhole ? known.products : asList(products).map(line => asKnown(line, known)),
      payments: payments === undefined && !isWhole ? known.payments : asList(payments),
    }
    // What the ticket gate was told is no change of the order.
    if (data.ticketgateupdated) return { update: storePreSale(state, saved).update }
    // Printing comes before `touch`, so the new printed quantities are stored under the same new
    // stamp.
    return touch(state, fields.forcePrint === 'true' ? printNewItems(state, saved) : saved)
  },

  'POST /presale/delete': (state, { fields }) => {
    const known = requireCurrent(state, fields.idpresale, fields.lastUpdate)
    state.tables.remove('presale', known.idpresale)
    return {}
  },

  /** A presale paid while the line was down. What was ordered and paid since the terminal read it stays in it. */
  'POST /presale/reconcile': (state, { fields }) => {
    // No stamp check here: the presale may well have changed since, and `lastUpdate` serves to
    // find the version that was paid.
    const known = requirePreSale(state, fields.idpresale)
    const paid = state.tables.get('presaleversion', `${known.idpresale}/${fields.lastUpdate}`)
    // If 2 of a product were paid and the presale now has 3, a line of 1 remains and the presale
    // stays open. When no version is filed under that stamp, nothing counts as late and the
    // presale is closed.
    const products = paid ? subtractLines(known.products, asList(paid.products)) : []
    const wasPaid = new Set(asList(paid?.payments).map(({ idcashierpayment }) => idcashierpayment))
    const payments = known.payments.filter(({ idcashierpayment }) => !wasPaid.has(idcashierpayment))
    if (products.length === 0) state.tables.remove('presale', known.idpresale)
    else touch(state, { ...known, products, payments })
    return { outcome: products.length === 0 ? 'closed' : 'kept-late-items' }
  },

  'POST /presale/merge': (state, { fields }) => {
    // Both presales are checked before the source is removed, so a refused target leaves the
    // source in place.
    const source = requireCurrent(state, fields.idpresalesource, fields.lastUpdateSource)
    const target = requireCurrent(state, fields.idpresaletarget, fields.lastUpdateTarget)
    state.tables.remove('presale', source.idpresale)
    // Apart from the lists, the target's fields are kept and those of the source are dropped. The
    // totals follow when the result is stored.
    return touch(state, {
      ...target,
      products: [...target.products, ...source.products],
      payments: [...target.payments, ...source.payments],
    })
  },

  'POST /presale/surcharge-waiver': (state, { fields }) =>
    touch(state, { ...requirePreSale(state, fields.idpresale), surchargewaived: fields.waived === 'true' }),

  'GET /presale/delivery/identificator': state => ({ identificator: nextIdentificator(state, 'delivery') }),

  'GET /presale/product/list': (state, { fields }) => {
    const { products, payments, surchargewaived, totalquantity } = requirePreSale(state, fields.idpresale)
    return { productList: products, paymentList: payments, surchargewaived, totalquantity }
  },

  /** A micro terminal names the presale by its identificator alone. */
  'POST /presale/product/insert': (state, request) => {
    const { fields } = request
    const isByName = !fields.idpresale && fields.identificator
    const preSale = isByName ? openPreSale(state, request) : requirePreSale(state, fields.idpresale)
    const line = JSON.parse(String(fields.productdata)) as Row
    // A line that is not taken as new changes nothing, and the answer carries the stamp the
    // presale already has.
    if (!isNewLine(state, line.internal_uuid)) return { update: preSale.update }
    const quantity = Number(fields.quantity ?? line.quantity)
    // Adds to an existing line only if product, price, note and complements agree and that line is
    // not cancelled. Complements are compared as JSON text, so the order of their keys counts, and
    // missing ones equal null.
    const equal =
      fields.accumulate === 'true' &&
      preSale.products.find(
        known =>
          known.idproduct === line.idproduct &&
          known.price === line.price &&
          !known.cancelled &&
          known.note === line.note &&
          JSON.stringify(known.complements ?? null) === JSON.stringify(line.complements ?? null),
      )
    // The equal line keeps its printed quantity. A line of 2, both printed, becomes 3 when 1 is
    // added, so the next printout asks the kitchen for 1. A new line starts with 0 printed.
    const products = equal
      ? preSale.products.map(known =>
          known === equal ? { ...known, quantity: Number(known.quantity) + quantity } : known,
        )
      : [...preSale.products, withId({ ...line, quantity, printedquantity: 0, creation: formatTime(state.now()) })]
    return touch(state, { ...preSale, products })
  },

  'POST /presale/product/incrase': changeQuantity(1),
  'POST /presale/product/decrase': changeQuantity(-1),

  'POST /presale/product/update': (state, { fields }) => {
    const product = readTypes(fields.product) as Row
    return changeLine(state, product.idpresaleproduct, line => ({ ...line, ...product }))
  },

  'POST /presale/product/delete': (state, { fields }) => changeLine(state, fields.idpresaleproduct, () => null),

  'POST /presale/product/wholesale': (state, { fields }) => {
    // Each pass stores the presale under a new stamp and reads it again on the next, so several
    // changes to one presale build on each other.
    for (const change of asList(readTypes(fields.products))) {
      changeLine(state, change.idpresaleproduct, line => ({ ...line, ...change }))
    }
    return {}
  },

  'POST /presale/notify-confirmation': (state, { fields }) => {
    // Stored without a new stamp, so terminals that have the presale open can still save it after
    // the printout.
    storePreSale(state, printNewItems(state, requirePreSale(state, fields.idpresale)))
    return {}
  },

  'POST /pedizap/order-action': () => ({}),

  /** A table calls the waiter. A call is a record of its own: the presale keeps its stamp. */
  'POST /presale/service-request': (state, { fields }) => {
    storePreSale(state, {
      ...requirePreSale(state, fields.idpresale),
      servicerequestid: randomUUID(),
      servicerequeststatus: 'pending',
      servicerequesttype: fields.type,
      servicerequestpeoplecount: Number(fields.peoplecount) || 1,
    })
    return {}
  },

  'POST /presale/service-request/update': (state, { fields }) => {
    // A presale holds one call at a time. A newer call replaces the id, after which the older id
    // is no longer found.
    const preSale = allPreSales(state).find(known => known.servicerequestid === fields.idpresaleservicerequest)
    if (!preSale) throw new Refusal(404, 'Chamado não encontrado.')
    storePreSale(state, {
      ...preSale,
      servicerequeststatus: fields.status,
      ...(fields.status === 'handled' && { servicerequesttype: null }),
    })
    return { request: { idpresaleservicerequest: fields.idpresaleservicerequest, status: fields.status } }
  },
}

/** The presale of an identificator: the one that is there, else a new one. */
function openPreSale(state: PortalState, { fields, iddevice }: PortalRequest): PreSale {
  const presaletype = String(fields.presaletype || 'default')
  const identificator = String(fields.identificator || nextIdentificator(state, presaletype))
  // The type is part of the match, so 'default' and 'delivery' can each have a presale 5.
  const known = allPreSales(state).find(
    preSale => preSale.identificator === identificator && preSale.presaletype === presaletype,
  )
  if (known) return known

  // Customer and seller details are copied into the presale as it opens. An id that is not found
  // leaves those fields null.
  const customer = state.tables.get('customer', fields.idcustomer)
  const seller = state.tables.get('user', fields.iduserseller)
  // No `update` is set yet, so `creation` serves as the stamp until the first `touch`.
  return storePreSale(state, {
    idpresale: randomUUID(),
    identificator,
    presaletype,
    place: fields.place || null,
    status: fields.status || 'open',
    creation: formatTime(state.now()),
    iddevice,
    devicename: state.tables.get('device', iddevice)?.nickname ?? null,
    idcustomer: customer?.idcustomer ?? null,
    customername: customer?.name ?? null,
    customerphone: customer?.phone ?? null,
    customercpfcnpj: customer?.cpfcnpj ?? null,
    customerreference: customer?.reference ?? null,
    iduserseller: fields.iduserseller || null,
    usersellername: seller?.name ?? null,
    instorepickup: fields.instorepickup || 'N',
    forecastdeliverydate: fields.forecastdeliverydate || null,
    surchargewaived: false,
    products: [],
    payments: [],
  })
}

function nextIdentificator(state: PortalState, presaletype: string): string {
  // Takes the highest number of that type plus one and does not fill gaps: 3, 7 and 'Mesa' give 8,
  // because text counts as 0. Without presales of the type the result is 1.
  const numbers = allPreSales(state)
    .filter(preSale => preSale.presaletype === presaletype)
    .map(preSale => Number(preSale.identificator) || 0)
  return String(Math.max(0, ...numbers) + 1)
}

/** Has the kitchen print what it has not heard of yet. */
function printNewItems(state: PortalState, preSale: PreSale): PreSale {
  // What is sent is the quantity less what was already printed: 5 ordered and 3 printed ask for 2.
  // Cancelled lines and lines without an increase are left out.
  const added = preSale.products
    .filter(line => !line.cancelled)
    .map(line => ({ ...line, quantity: Number(line.quantity) - Number(line.printedquantity ?? 0) }))
    .filter(line => line.quantity > 0)
  printOnProductionPlaces(state, String(preSale.identificator), added)
  // The printed quantity is set to the current one even where it fell. A line lowered from 3 to 2
  // and later raised to 3 therefore prints 1 more.
  return { ...preSale, products: preSale.products.map(line => ({ ...line, printedquantity: line.quantity })) }
}

/** A line that is saved again keeps what only the Portal knows of it. */
function asKnown(line: Row, { products }: PreSale): Row {
  // Lines are matched by `internal_uuid`, and a line without one matches nothing.
  const known = products.find(other => line.internal_uuid && other.internal_uuid === line.internal_uuid)
  // The order of the spread decides who wins: an id sent with the line replaces the known one,
  // whereas the printed quantity sent is overruled by the stored one.
  return withId({ idpresaleproduct: known?.idpresaleproduct, ...line, printedquantity: known?.printedquantity ?? 0 })
}

function allPreSales(state: PortalState): PreSale[] {
  return state.tables.list('presale') as PreSale[]
}

function findPreSales(state: PortalState, { fields, iddevice }: PortalRequest): PreSale[] {
  // A query writes null as text.
  const asked = (field: string) => (fields[field] === 'null' ? '' : fields[field])
  // An empty filter lets everything pass, except for the type, which falls back to 'default'.
  // Listing deliveries therefore requires asking for them.
  return allPreSales(state).filter(
    preSale =>
      (preSale.presaletype ?? 'default') === (asked('presaletype') || 'default') &&
      (!asked('idpresale') || preSale.idpresale === fields.idpresale) &&
      (!asked('status') || preSale.status === fields.status) &&
      (fields.ticketgateupdated !== '0' || !preSale.ticketgateupdated) &&
      (fields.filterdevice !== 'S' || preSale.iddevice === iddevice),
  )
}

function requirePreSale(state: PortalState, idpresale: unknown): PreSale {
  const preSale = state.tables.get('presale', idpresale) as PreSale | undefined
  if (!preSale)
    throw new Refusal(404, 'Não encontramos esta comanda. Ela pode ter sido encerrada em outro dispositivo.')
  return preSale
}

function subtractLines(lines: Row[], paid: readonly Row[]): Row[] {
  // These are copies, because the loop below uses the quantities up and the filed version must
  // stay as it was.
  const left = paid.map(({ idproduct, quantity }) => ({ idproduct, quantity: Number(quantity) }))
  return lines.flatMap(line => {
    let quantity = Number(line.quantity)
    // What was paid is spread over the lines in order. With 3 paid and two lines of 2, the first
    // line is used up and the second keeps 1.
    for (const sold of left.filter(({ idproduct }) => idproduct === line.idproduct)) {
      const taken = Math.min(quantity, sold.quantity)
      quantity -= taken
      sold.quantity -= taken
    }
    return quantity > 0 && !line.cancelled ? [{ ...line, quantity }] : []
  })
}

/** Refuses a write under another stamp than the last one; a write without a stamp is forced. */
function requireCurrent(state: PortalState, idpresale: unknown, lastUpdate: unknown): PreSale {
  const preSale = requirePreSale(state, idpresale)
  // Uses the same fallback to `creation` as the key of the filed versions, so a presale that was
  // never touched can be checked too.
  if (lastUpdate && String(lastUpdate) !== String(preSale.update ?? preSale.creation)) {
    throw new Refusal(501, 'Esta comanda foi alterada em outro dispositivo.')
  }
  return preSale
}

/** Stores a changed presale under a new stamp. */
function touch(state: PortalState, preSale: PreSale): Row {
  return { update: storePreSale(state, { ...preSale, update: randomUUID() }).update }
}

export function storePreSale(state: PortalState, preSale: PreSale): PreSale {
  // Cancelled lines stay in the presale and get a line total, but count in neither of the two
  // sums.
  const sold = preSale.products.filter(line => !line.cancelled)
  const products = preSale.products.map(line => ({ ...line, totalproduct: lineTotal(line) }))
  const stored: PreSale = {
    ...preSale,
    products,
    totalquantity: sold.reduce((sum, line) => sum + Number(line.quantity), 0),
    totalpresale: Math.round(sold.reduce((sum, line) => sum + lineTotal(line), 0) * 100) / 100,
  }
  // Must be read before the put below replaces it. A changed total or status, or a first save,
  // resets the ticket gate's mark, so the presale shows up again in a search for ticketgateupdated
  // '0'.
  const before = state.tables.get('presale', preSale.idpresale)
  if (before?.totalpresale !== stored.totalpresale || before?.status !== preSale.status)
    stored.ticketgateupdated = false
  state.tables.put('presale', preSale.idpresale, stored)
  const { idpresale, update, creation, payments } = stored
  // Filed for `reconcile`, which looks it up by the stamp a terminal last read. A write without a
  // new stamp replaces the copy under the same key.
  state.tables.put('presaleversion', `${idpresale}/${update ?? creation}`, { products, payments })
  return stored
}

function lineTotal(line: Row): number {
  // A missing or non-numeric field counts as 0, so a line without discounts or surcharge is simply
  // price times quantity.
  const amount = (field: string) => Number(line[field]) || 0
  const total =
    amount('price') * amount('quantity') -
    amount('total_discount') -
    amount('total_promotion') +
    amount('total_surcharge')
  // Rounds to two decimals per line, before the lines are added up: 4.99 times 0.355 is 1.77145
  // and becomes 1.77.
  return Math.round(total * 100) / 100
}

function changeQuantity(step: number): Handler {
  // Converting first matters, since a quantity held as text would have the step appended to it
  // instead of added.
  return (state, { fields }) =>
    changeLine(state, fields.idpresaleproduct, line => ({ ...line, quantity: Number(line.quantity) + step }))
}

function changeLine(state: PortalState, idpresaleproduct: unknown, change: (line: Row) => Row | null): Row {
  // The request names the line alone, so the presale is found by searching all of them for that
  // line's id.
  const preSale = allPreSales(state).find(known =>
    known.products.some(line => line.idpresaleproduct === idpresaleproduct),
  )
  if (!preSale) throw new Refusal(404, 'Produto não encontrado na comanda.')
  const products = preSale.products.flatMap(line => {
    if (line.idpresaleproduct !== idpresaleproduct) return [line]
    const changed = change(line)
    // A `change` that returns null takes the line out, which is how deleting works.
    return changed ? [changed] : []
  })
  return touch(state, { ...preSale, products })
}

function withId(line: Row): Row {
  return { ...line, idpresaleproduct: line.idpresaleproduct ?? randomUUID() }
}

/**
 * Besides the two lists, `iddevice` is dropped from what the terminals receive.
 */
function withoutRows({ products, payments, iddevice, ...preSale }: PreSale): Row {
  return preSale
}
