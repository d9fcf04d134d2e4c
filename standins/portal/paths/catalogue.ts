/*
 * Serves the store's master data to terminals that keep a copy and ask for what changed since
 * their marker. One shared handler pages through each table of `CATALOGUE_TABLES`; deletions
 * travel separately, since a removed row can't show up in a page. Pizza data goes out whole, or
 * not at all when its hash still matches.
 */
import { createHash } from 'node:crypto'
import type { Handler, Paths } from '../answer'
import { CATALOGUE_TABLES, parseTime } from '../PortalState'
import { encodeData } from '../payload'

/** One page of a table: what changed since the marker, after `lastid` or from `offset`. */
const downloadTable =
  (table: string): Handler =>
  (state, { fields }) => {
    // Codes asked for by product come complete, without marker or paging.
    if (table === 'productcode' && Array.isArray(fields.idproduct)) {
      const products = new Set(fields.idproduct)
      return { data: encodeData(state.tables.list(table).filter(code => products.has(code.idproduct))) }
    }
    const rows = state.tables.page(table, {
      // The marker has whole seconds, and a change within that second may be newer.
      since: parseTime(fields.synchronization),
      after: String(fields.lastid ?? ''),
      offset: Number(fields.offset) || 0,
      limit: Number(fields.limit) || 2000,
    })
    return { data: encodeData(rows) }
  }

export const catalogue: Paths = {
  ...Object.fromEntries(CATALOGUE_TABLES.map(table => [`POST /synchronize/${table}`, downloadTable(table)])),

  'POST /synchronize/deleted': (state, { fields }) => {
    const limit = Number(fields.limit) || 2000
    const start = Number(fields.continuation) || 0
    const deleted = state.tables.deletedSince(parseTime(fields.synchronization))
    // With 4500 deletions and a limit of 2000, the continuations are 2000, then 4000, then null.
    // The marker must stay the same between pages, because the continuation is a position in that
    // list.
    const end = start + limit
    return {
      data: encodeData(deleted.slice(start, end)),
      next: end < deleted.length ? { continuation: String(end) } : null,
    }
  },
  'POST /synchronize/pizza': (state, { fields }) => {
    const catalogue = {
      idpricelist: null,
      sizes: state.tables.list('pizzasize'),
      flavors: state.tables.list('pizzaflavor'),
      prices: state.tables.list('pizzaflavorprice'),
    }
    // Hashed before the etag joins the answer, so equal contents give an equal etag.
    const etag = createHash('sha256').update(JSON.stringify(catalogue)).digest('hex').slice(0, 32)
    return { data: encodeData(fields.etag === etag ? { unchanged: true } : { etag, ...catalogue }) }
  },
}
