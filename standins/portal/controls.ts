import type { ResetOptions } from './demo/store'
import { addOrderEvent, placeOrder } from './marketplace/orderBook'
import type { CATALOGUE_TABLES, PortalState } from './PortalState'
import { matchesPath, normalizePath, type ScriptRule } from './script'
import type { Row } from './tables'

/** A request that the Portal received; texts that hold JSON are read. */
export type PortalCall = {
  method: string
  path: string
  fields: Row
  headers: Record<string, string>
  time: string
}

/** What the back office asks of a terminal. */
export type RemoteRequest = { type: string; iddevice?: string; [field: string]: unknown }

/** Any table of the store: those the terminals download, those they fill, and those only the back office keeps. */
export type StoreTable =
  | (typeof CATALOGUE_TABLES)[number]
  | 'document'
  | 'cashiercontrol'
  | 'suspiciousaction'
  | 'uselessnumber'
  | 'presale'
  | 'customer'
  | 'receivable'
  /** Sales cancelled in the back office: `iddocument`, `cancelled`. */
  | 'documentcancellation'
  /** `idproduct`, `quantity`; a product without a record is not counted. */
  | 'stock'
  /** Codes that the terminals don't have: `code`, `reason`, `name`. */
  | 'codestatus'
  /** `idstorescreensaverimage`, `mime`, `content` in Base64. */
  | 'screensaverimage'
  | (string & {})

/** What a developer or a test does to the Portal from outside the device API. */
export type PortalControls = {
  /** The demo store as new. */
  reset(options?: ResetOptions): Promise<void>
  /** How the next requests to a path are treated; without a rule the script is emptied. */
  script(rule?: ScriptRule): Promise<void>
  /** The requests received, oldest first. */
  calls(path?: string): Promise<PortalCall[]>
  /** Adds or changes records (by `reference`, or `id<table>`); a record with `deleted` true goes. Answers the table's records. */
  records(table: StoreTable, rows?: Row[]): Promise<Row[]>
  /** Changes the settings of all terminals, or of one, section by section; the entity tag changes with them. */
  settings(patch: Record<string, unknown>, iddevice?: string): Promise<void>
  /** Queues a remote request for the terminals; answers its id. */
  requests(request: RemoteRequest): Promise<string>
  /** Places a scripted order (iFood 1001 to 1007, 99Food 4711 to 4713), with changes to its detail; answers its id. */
  order(number: string, changes?: Row): Promise<string>
  /** At iFood an event of the order (`fullCode`, `metadata`, …); at 99Food its changed fields (`status`, …). */
  orderEvent(orderId: string, event: Row): Promise<void>
  /** Sets the Portal's clock ahead by so many seconds. */
  clock(offsetSeconds: number): Promise<void>
}

export function createControls(state: PortalState): PortalControls {
  return {
    async reset(options = {}) {
      state.reset(options)
    },
    async script(rule) {
      if (rule) state.script.add(rule)
      else state.script.clear()
    },
    async calls(path) {
      const calls = path ? state.calls.filter(call => matchesPath(normalizePath(path), call.path)) : state.calls
      return structuredClone(calls)
    },
    async records(table, rows = []) {
      state.change(table, rows)
      return structuredClone(state.tables.list(table))
    },
    async settings(patch, iddevice) {
      state.settings.patch(patch, iddevice)
    },
    async requests(request) {
      return state.queueRequest(request)
    },
    async order(number, changes) {
      return placeOrder(state, number, changes)
    },
    async orderEvent(orderId, event) {
      addOrderEvent(state, orderId, event)
    },
    async clock(offsetSeconds) {
      state.clockOffsetMs = offsetSeconds * 1000
    },
  }
}
