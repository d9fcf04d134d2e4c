import type { Paths } from '../answer'
import { asList } from '../asList'
import type { PortalState } from '../PortalState'
import type { Row } from '../tables'

export const production: Paths = {
  /** Sends the lines of a sale to the kitchen: one print request for each production place. */
  'POST /presale/document/print': (state, { fields }) => {
    const document = (fields.document ?? {}) as Row
    const identificator = document.presale_identificator || nextOrderNumber(state, String(fields.localdate ?? ''))
    const lines = asList(fields.documentproduct).filter(
      line => fields.manual === 'true' || isNewLine(state, line.iddocumentproduct),
    )
    const { requests, skipped } = printOnProductionPlaces(state, String(identificator), lines)
    return { identificator, production: { requests, skipped, disabled: false } }
  },

  /** The same key gets the same range, however often it asks. */
  'POST /withdrawal/password/reserve': (state, { fields }) => {
    const known = state.tables.get('withdrawal', fields.idempotency_key)
    if (known) return { firstNumber: known.firstNumber, lastNumber: known.lastNumber }
    const last = state.tables
      .list('withdrawal')
      .filter(range => range.localdate === fields.localdate)
      .reduce((highest, range) => Math.max(highest, Number(range.lastNumber)), 0)
    const range = { firstNumber: last + 1, lastNumber: last + (Number(fields.quantity) || 20) }
    state.tables.put('withdrawal', String(fields.idempotency_key), { ...range, localdate: fields.localdate })
    return range
  },
}

/** The terminal repeats a call whose answer was lost. */
export function isNewLine(state: PortalState, id: unknown): boolean {
  if (!id) return true
  const isKnown = state.tables.get('knownline', id) !== undefined
  state.tables.put('knownline', String(id), {})
  return !isKnown
}

export function printOnProductionPlaces(state: PortalState, identificator: string, lines: readonly Row[]) {
  const places = new Map<string, Row[]>()
  const skipped: Row[] = []
  for (const line of lines) {
    const product = state.tables.get('product', line.idproduct)
    const category = state.tables.get('category', product?.idcategory)
    const place = String(product?.idproductionplace ?? category?.idproductionplace ?? '')
    if (!product) skipped.push({ idproduct: line.idproduct, reason: 'product_not_found' })
    else if (!place) skipped.push({ idproduct: line.idproduct, reason: 'no_production_place' })
    else if (!state.tables.get('productionplace', place))
      skipped.push({ idproduct: line.idproduct, reason: 'no_printer' })
    else places.set(place, [...(places.get(place) ?? []), line])
  }
  const requests = [...places].map(([place, lines]) => printOrder(state, place, identificator, lines))
  return { requests, skipped }
}

function nextOrderNumber(state: PortalState, localdate: string): string {
  const last = Number(state.tables.get('ordernumber', localdate)?.number ?? 0)
  state.tables.put('ordernumber', localdate, { number: last + 1 })
  return String(last + 1)
}

function printOrder(state: PortalState, place: string, identificator: string, lines: readonly Row[]): string {
  const { name, address } = state.tables.get('productionplace', place) ?? {}
  const content = [
    '\x1b\x47\x01',
    `${String(name).toUpperCase()}\n`,
    `PEDIDO ${identificator}\n`,
    '\x1b\x47\x00',
    ...lines.map(describeLine),
    '\n\n\n',
  ].join('')
  const input = { printer: { address }, content: Buffer.from(plainText(content), 'latin1').toString('base64') }
  return state.queueRequest({ type: 'printEscPos', input }, place)
}

/** Under the name the cook needs a pizza's flavours, and what was chosen: crust, extras, cooking point. */
function describeLine({ quantity, product_name, pizzasnapshot, complements, note }: Row): string {
  const details = [
    ...asList(readObject(pizzasnapshot).flavors).map(describeFlavor),
    ...Object.entries(readObject(complements)).flatMap(([group, chosen]) =>
      Object.entries(chosen as Record<string, Row>).map(([name, item]) => {
        return `${group}: ${name}${Number(item.quantity) > 1 ? ` (x${item.quantity})` : ''}`
      }),
    ),
    ...(note ? String(note).split('\n') : []),
  ]
  return `${[`${Number(quantity)} x ${product_name}`, ...details].join('\n   ')}\n`
}

const describeFlavor = ({ fraction, name, note }: Row) => `${fraction} ${name}${note ? ` (${note})` : ''}`

/** Stored lines hold JSON texts, those of a comanda the objects themselves. */
function readObject(value: unknown): Row {
  return (typeof value === 'string' ? JSON.parse(value || '{}') : value) ?? {}
}

/** Kitchen printers get letters without accents. */
function plainText(text: string): string {
  return text.normalize('NFD').replace(/\p{M}/gu, '')
}
