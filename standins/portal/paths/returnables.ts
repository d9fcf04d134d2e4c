import { randomUUID } from 'node:crypto'
import { type Paths, Refusal } from '../answer'
import { asList } from '../asList'
import { formatTime, type PortalState } from '../PortalState'
import type { Row } from '../tables'

/** Empty bottles and crates: received, used as a discount, handed back. */
export const returnables: Paths = {
  'GET /returnablecontrol/search': (state, { fields }) => {
    const products = state.tables
      .list('returnablecontrol')
      .filter(row => row.movetype === 'in' && Number(row.sequential) === Number(fields.sequential))
    if (products.length === 0) throw new Refusal(404, 'Recibo não encontrado.')
    return { products }
  },

  'POST /returnablecontrol/save': (state, { fields }) => {
    const sequential = state.tables
      .list('returnablecontrol')
      .reduce((next, row) => Math.max(next, Number(row.sequential) + 1), 1)
    for (const line of asList(fields.products)) addMovement(state, 'in', sequential, line)
    return { sequential }
  },

  'POST /returnablecontrol/return': (state, { fields }) => {
    for (const { idreturnablecontrol } of asList(fields.products)) {
      const row = state.tables.get('returnablecontrol', idreturnablecontrol)
      if (!row) continue
      const remaining = Number(row.quantity) - Number(row.used) - Number(row.returned)
      if (remaining <= 0) continue
      state.change('returnablecontrol', [{ ...row, returned: Number(row.returned) + remaining }])
      addMovement(state, 'out', Number(row.sequential), { ...row, quantity: remaining })
    }
    return {}
  },

  'GET /returnablecontrol/history': (state, { fields }) => ({
    history: state.tables
      .list('returnablecontrol')
      .filter(row => String(row.created).startsWith(String(fields.date ?? '')))
      .reverse(),
  }),

  'POST /returnablecontrol/delete': (state, { fields }) => {
    const row = state.tables.get('returnablecontrol', fields.idreturnablecontrol)
    if (!row) throw new Refusal(404, 'Registro não encontrado.')
    if (Number(row.used) + Number(row.returned) > 0) throw new Refusal(409, 'Este registro já foi utilizado.')
    state.tables.remove('returnablecontrol', String(row.idreturnablecontrol))
    return {}
  },
}

/** A sale tells how many units of each voucher are used with it; told twice, it changes nothing. */
export function bookUsedReturnables(state: PortalState, document: Row): void {
  if (document.status !== 'active') return
  for (const { idreturnablecontrol, used } of asList(JSON.parse(String(document.returnable_data || '[]')))) {
    const row = state.tables.get('returnablecontrol', idreturnablecontrol)
    if (row) state.change('returnablecontrol', [{ ...row, used: Math.max(Number(row.used), Number(used)) }])
  }
}

function addMovement(state: PortalState, movetype: 'in' | 'out', sequential: number, line: Row): void {
  const product = state.tables.get('product', line.idproduct)
  const idreturnablecontrol = randomUUID()
  state.tables.put('returnablecontrol', idreturnablecontrol, {
    idreturnablecontrol,
    sequential,
    movetype,
    created: formatTime(state.now()),
    idproduct: line.idproduct,
    plucode: state.tables.get('productcode', `${line.idproduct}-plu`)?.code ?? null,
    productname: product?.name ?? null,
    quantity: Number(line.quantity),
    used: 0,
    returned: 0,
    note: line.note ?? null,
    price: Number(product?.price ?? 0),
  })
}
