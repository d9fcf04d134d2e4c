import type { Paths, PortalRequest } from '../answer'
import { formatTime, type PortalState } from '../PortalState'
import type { Row } from '../tables'
import { bookUploadedDeposits } from './customerOrders'

const TIME_FIELDS = ['created', 'updated', 'opened', 'closed', 'cancelled']

export const cashier: Paths = {
  /** A cashier is replaced whole, with both its lists: a deleted movement vanishes. */
  'POST /synchronize/cashiercontrol': (state, { fields, iddevice }) => {
    const rows: Row[] = JSON.parse(String(fields.cashiercontrol ?? '[]'))
    for (const row of rows) {
      state.tables.put('cashiercontrol', String(row.idcashiercontrol), { ...row, iddevice })
      bookUploadedDeposits(state, row)
    }
    return {}
  },

  'GET /synchronize/cashiercontrol/opened': (state, request) => {
    const opened = findOpenCashier(state, request)
    return { cashiercontrol: opened ? withPortalTimes(opened) : null }
  },

  'GET /synchronize/cashiercontrol/opened/document': (state, request) => {
    const opened = findOpenCashier(state, request)
    if (!opened) return { cashiercontrol: null, total: 0, document: [] }
    const start = Date.parse(String(opened.opened))
    const documents = state.tables
      .list('document')
      .filter(document => isOfTerminal(state, document, request) && Date.parse(String(document.created)) >= start)
      .sort((a, b) => Date.parse(String(a.created)) - Date.parse(String(b.created)))
    const offset = Number(request.fields.offset) || 0
    return {
      cashiercontrol: { idcashiercontrol: opened.idcashiercontrol },
      total: documents.length,
      document: documents.slice(offset, offset + (Number(request.fields.limit) || 50)).map(withPortalTimes),
    }
  },
}

/** The open cashier: the operator's where the terminal keeps one for each, else the terminal's. */
function findOpenCashier(state: PortalState, request: PortalRequest): Row | undefined {
  const { cashieriduser } = request.fields
  return state.tables
    .list('cashiercontrol')
    .filter(row => !row.closed && (!row.iddevice || isOfTerminal(state, row, request)))
    .find(row => !cashieriduser || row.iduser === cashieriduser)
}

/**
 * Whether this terminal sent the row, or one that had its number before: a new computer finds what the old one sent.
 */
function isOfTerminal(state: PortalState, row: Row, { fields, iddevice }: PortalRequest): boolean {
  const number = state.tables.get('device', row.iddevice)?.number
  return row.iddevice === iddevice || (Boolean(number) && Number(number) === Number(fields.terminalnumber))
}

/** The record and its lists with times as the Portal writes them: to the second, in UTC, without a zone. */
function withPortalTimes({ iddevice: _device, ...row }: Row): Row {
  const convert = (field: string, value: unknown) => {
    if (Array.isArray(value) && /^(cashiercontrol|document)/.test(field)) return value.map(withPortalTimes)
    const isIsoTime = TIME_FIELDS.includes(field) && typeof value === 'string' && value.includes('T')
    return isIsoTime ? formatTime(new Date(value)) : value
  }
  return Object.fromEntries(Object.entries(row).map(([field, value]) => [field, convert(field, value)]))
}
