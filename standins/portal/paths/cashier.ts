import type { Paths, PortalRequest } from '../answer'
import type { PortalState } from '../PortalState'
import type { Row } from '../tables'

export const cashier: Paths = {
  'POST /synchronize/cashiercontrol': (state, { fields, iddevice }) => {
    const rows: Row[] = JSON.parse(String(fields.cashiercontrol ?? '[]'))
    for (const row of rows) state.tables.put('cashiercontrol', String(row.idcashiercontrol), { ...row, iddevice })
    return {}
  },

  'GET /synchronize/cashiercontrol/opened': (state, request) => {
    const device = state.tables.get('device', request.iddevice)
    const { terminalnumber } = request.fields
    if (device?.number && terminalnumber && Number(terminalnumber) !== Number(device.number)) {
      return { conflict: { devicenumber: device.number } }
    }
    const { iddevice: _device, ...opened } = findOpenCashier(state, request) ?? {}
    return { cashiercontrol: opened.idcashiercontrol ? opened : null }
  },

  'GET /synchronize/cashiercontrol/opened/document': (state, request) => {
    const opened = findOpenCashier(state, request)
    if (!opened) return { cashiercontrol: null, total: 0, document: [] }
    const start = Date.parse(String(opened.opened))
    const documents = state.tables
      .list('document')
      .filter(document => document.iddevice === opened.iddevice && Date.parse(String(document.created)) >= start)
      .sort((a, b) => Date.parse(String(a.created)) - Date.parse(String(b.created)))
    const offset = Number(request.fields.offset) || 0
    return {
      cashiercontrol: { idcashiercontrol: opened.idcashiercontrol },
      total: documents.length,
      document: documents.slice(offset, offset + (Number(request.fields.limit) || 50)),
    }
  },
}

/** That of the operator when the terminal keeps one for each, else the terminal's. */
function findOpenCashier(state: PortalState, { fields, iddevice }: PortalRequest): Row | undefined {
  return state.tables
    .list('cashiercontrol')
    .filter(row => !row.closed && (row.iddevice === iddevice || !row.iddevice))
    .find(row => !fields.cashieriduser || row.iduser === fields.cashieriduser)
}
