import { generateKeyPairSync, randomUUID } from 'node:crypto'
import type { PortalCall, RemoteRequest } from './controls'
import { completeRecord } from './demo/completeRecord'
import { fillDemoStore, type ResetOptions } from './demo/store'
import { createScript } from './script'
import { createStoreSettings } from './storeSettings'
import { createTables, type Row } from './tables'

/** The tables that the terminals download; their records carry the id in `reference`. */
export const CATALOGUE_TABLES = [
  'category',
  'product',
  'productcode',
  'pricelist',
  'pricelistproduct',
  'paymentmethod',
  'user',
  'promotion',
  'documenttrigger',
] as const

/** Tables that are not keyed by `id<table>`. */
const KEYS: Record<string, string> = {
  stock: 'idproduct',
  codestatus: 'code',
  purchase: 'iddocument',
  voucher: 'code',
  documentcancellation: 'iddocument',
  screensaverimage: 'idstorescreensaverimage',
  company: 'cnpj',
  postalcode: 'cep',
}

// Older calls are forgotten: a demo may run for weeks.
const CALLS_KEPT = 20_000

/** All that the Portal knows: one store of records behind all paths. */
export class PortalState {
  readonly script = createScript()
  readonly tables = createTables(() => this.now().getTime())
  readonly settings = createStoreSettings()
  /** Signs the support's diagnostic commands; a new pair at every start. */
  readonly diagnosticKeys = generateKeyPairSync('ed25519')
  calls: PortalCall[] = []
  clockOffsetMs = 0
  /** The last protocol of the tax authority. */
  lastProtocol = 0
  /** Where the pictures of the products are served. */
  url = ''
  /** Settings of this run over those of the demo store: where its printer and its card machine are. */
  besides: Record<string, Row> = {}

  now(): Date {
    return new Date(Date.now() + this.clockOffsetMs)
  }

  reset(options: ResetOptions = {}): void {
    const devices = this.tables.list('device')
    this.script.clear()
    this.tables.clear()
    this.settings.reset()
    this.calls = []
    this.clockOffsetMs = 0
    this.settings.patch(this.besides)
    fillDemoStore(this, options)
    // A terminal that runs during a reset is still known afterwards, but its number is free.
    for (const { iddevice, idcontract } of devices) {
      if (!this.tables.get('device', iddevice)) this.tables.put('device', String(iddevice), { iddevice, idcontract })
    }
  }

  /** Adds or changes records; one with `deleted` true goes. */
  change(table: string, rows: readonly Row[]): void {
    for (const row of rows) {
      // A device's `reference` names its store, and a customer's is the code on his card.
      const reference = ['device', 'customer'].includes(table) ? undefined : row.reference
      const id = String(reference ?? row[KEYS[table] ?? `id${table}`] ?? randomUUID())
      if (row.deleted === true) {
        this.tables.remove(table, id)
        continue
      }
      const known = this.tables.get(table, id)
      const isCatalogue = (CATALOGUE_TABLES as readonly string[]).includes(table)
      this.tables.put(table, id, isCatalogue ? completeRecord(table, id, row, known) : { ...known, ...row })
    }
  }

  /** Keeps what a terminal sent without an identity of its own. */
  keep(table: string, row: Row): void {
    this.tables.put(table, randomUUID(), { ...row, received: formatTime(this.now()) })
  }

  record(call: PortalCall): void {
    this.calls.push(call)
    if (this.calls.length > CALLS_KEPT) this.calls.splice(0, CALLS_KEPT / 10)
  }

  /** Leaves work for a terminal; what a production place prints waits for one that prints for others. */
  queueRequest({ type, iddevice, ...input }: RemoteRequest, productionplace: string | null = null): string {
    const idrequest = randomUUID()
    this.tables.put('request', idrequest, {
      idrequest,
      requesttype: type,
      iddevice: iddevice ?? null,
      productionplace,
      input: 'input' in input ? input.input : input,
      status: 'pending',
      created: formatTime(this.now()),
    })
    return idrequest
  }
}

/** The Portal's times are UTC without a zone. */
export function formatTime(date: Date): string {
  return date.toISOString().slice(0, 19).replace('T', ' ')
}

/** Reads a time as the terminals send it back: UTC unless it names a zone. */
export function parseTime(text: unknown): number {
  if (typeof text !== 'string' || text === '') return 0
  const hasZone = /[zZ]$|[+-]\d\d:?\d\d$/.test(text)
  const time = Date.parse(hasZone ? text : `${text.replace(' ', 'T')}Z`)
  return Number.isNaN(time) ? 0 : time
}
