import { createHash } from 'node:crypto'
import type { Handler, Paths } from '../answer'
import { CATALOGUE_TABLES, parseTime } from '../PortalState'
import { encodeData } from '../payload'
import type { Row } from '../tables'

/** One page of a table: what changed since the marker, after `lastid` or from `offset`. */
const downloadTable =
  (table: string): Handler =>
  (state, { fields }) => {
    if (table === 'productcode' && Array.isArray(fields.idproduct)) {
      const products = new Set(fields.idproduct)
      return { data: encodeData(state.tables.all(table).filter(code => products.has(code.idproduct))) }
    }
    const marker = parseTime(fields.synchronization)
    // The marker has whole seconds, a change within that second may be newer.
    const rows = marker ? state.tables.changedSince(table, marker) : state.tables.all(table)
    const start = fields.lastid ? firstAfter(rows, String(fields.lastid)) : Number(fields.offset) || 0
    return { data: encodeData(rows.slice(start, start + (Number(fields.limit) || 2000))) }
  }

function firstAfter(rows: readonly Row[], id: string): number {
  const index = rows.findIndex(row => String(row.reference) > id)
  return index < 0 ? rows.length : index
}

export const catalogue: Paths = {
  ...Object.fromEntries(CATALOGUE_TABLES.map(table => [`POST /synchronize/${table}`, downloadTable(table)])),

  'POST /synchronize/deleted': (state, { fields }) => {
    const limit = Number(fields.limit) || 2000
    const start = Number(fields.continuation) || 0
    const deleted = state.tables.deletedSince(parseTime(fields.synchronization))
    const end = start + limit
    return {
      data: encodeData(deleted.slice(start, end)),
      next: end < deleted.length ? { continuation: String(end) } : null,
    }
  },
  'POST /synchronize/pizza': (state, { fields }) => {
    const catalogue = {
      idpricelist: null,
      sizes: state.tables.all('pizzasize'),
      flavors: state.tables.all('pizzaflavor'),
      prices: state.tables.all('pizzaflavorprice'),
    }
    const etag = createHash('sha256').update(JSON.stringify(catalogue)).digest('hex').slice(0, 32)
    return { data: encodeData(fields.etag === etag ? { unchanged: true } : { etag, ...catalogue }) }
  },
}
