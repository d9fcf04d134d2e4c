/*
 * Keeps orders from creation until they are cancelled here or collected by a sale. An order starts
 * as `open` with a balance of 0, deposits raise the balance, and a reservation ties it to one
 * terminal at a time. Deposits arrive by their own request or inside an uploaded cashier, and both
 * ways end in the same booking, which knows each deposit by its reference. Each change builds a
 * full new row from the known one and stores it.
 */
import { randomUUID } from 'node:crypto'
import { type Paths, Refusal } from '../answer'
import { asList } from '../asList'
import type { PortalState } from '../PortalState'
import { readTypes } from '../readTypes'
import type { Row } from '../tables'

/** Goods that a customer collects later, with the deposit paid on them. */
export const customerOrders: Paths = {
  'POST /customerorder/list': (state, { fields }) => {
    // An empty search text is part of every string, so it lists all orders of the wanted status.
    const text = String(fields.q ?? '').toLowerCase()
    const searched = ['customername', 'customercpfcnpj', 'customerphone', 'code']
    return {
      customerorders: state.tables
        .list('customerorder')
        .filter(order => order.status === (fields.status || 'open'))
        .filter(order =>
          searched.some(field =>
            String(order[field] ?? '')
              .toLowerCase()
              .includes(text),
          ),
        ),
    }
  },

  'POST /customerorder/get': (state, { fields }) => ({ customerorder: requireOrder(state, fields.idcustomerorder) }),

  'POST /customerorder/create': (state, { fields }) => {
    const products = asList(readTypes(fields.products))
    // One above the highest code so far, or 1 for the first order: after `3` and `7` comes 8.
    // Cancelled orders count too, so their codes aren't given out again.
    const code = state.tables.list('customerorder').reduce((next, order) => Math.max(next, Number(order.code) + 1), 1)
    const { customername, customerphone, customercpfcnpj, forecastdate, forecasttime, note } = fields
    return {
      customerorder: store(state, {
        idcustomerorder: randomUUID(),
        code: String(code),
        customername,
        customerphone,
        customercpfcnpj,
        forecastdate,
        forecasttime,
        note,
        products,
        productsummary: products
          .map(({ quantity, saleunit, productname }) => [quantity, saleunit, productname].filter(Boolean).join(' '))
          .join(', '),
        status: 'open',
        balance: 0,
      }),
    }
  },

  'POST /customerorder/deposit': (state, { fields }) => {
    const order = requireOrder(state, fields.idcustomerorder)
    if (order.status !== 'open') throw new Refusal(409, 'Esta encomenda não está mais aberta.')
    return { customerorder: bookDeposit(state, order, fields.reference, fields.amount) }
  },

  'POST /customerorder/cancel': (state, { fields }) => {
    const order = requireOrder(state, fields.idcustomerorder)
    // Only collected goods block this. Cancelling twice is accepted and replaces the reason.
    if (order.status === 'collected') throw new Refusal(409, 'Esta encomenda já foi retirada.')
    return { customerorder: store(state, { ...order, status: 'cancelled', reason: fields.reason, balance: 0 }) }
  },

  /** Holds the order for the terminal where its deposit pays. */
  'POST /customerorder/reserve': (state, { fields, iddevice }) => {
    // The terminal gives the short code here, while the other requests name the order by its id.
    const order = state.tables.list('customerorder').find(known => known.code === String(fields.code))
    if (!order) throw new Refusal(404, 'Encomenda não encontrada.')
    if (order.status !== 'open') throw new Refusal(409, 'Esta encomenda não está mais aberta.')
    // The terminal that holds the order may reserve it again, so a repeated request doesn't fail.
    if (order.reservedby && order.reservedby !== iddevice) {
      throw new Refusal(409, 'Esta encomenda está aberta em outro caixa.')
    }
    return { customerorder: store(state, { ...order, reservedby: iddevice }) }
  },

  'POST /customerorder/release': (state, { fields }) => {
    store(state, { ...requireOrder(state, fields.idcustomerorder), reservedby: null })
    return {}
  },
}

/** Books the deposits among a cashier's movements: one whose own request never arrived counts from now on. */
export function bookUploadedDeposits(state: PortalState, cashier: Row): void {
  for (const movement of asList(cashier.cashiercontrolmovement)) {
    // Movements that aren't income, or that name no known order, are passed over without an error,
    // so the rest of the cashier still gets booked.
    const order = movement.operation === 'income' && state.tables.get('customerorder', movement.idcustomerorder)
    // The movement's id is the reference. The deposit request has to send the same id, or one
    // deposit would be counted twice.
    if (order) bookDeposit(state, order, movement.idcashiercontrolmovement, movement.amount)
  }
}

/** Books a deposit once, however often and by whichever way its reference comes. */
function bookDeposit(state: PortalState, order: Row, reference: unknown, amount: unknown): Row {
  const references = asList<string>(order.references)
  // A cashier is uploaded again with all its movements, so known references are expected and leave
  // the order as it is.
  if (references.includes(String(reference))) return order
  // Rounded to cents, as 0.1 + 0.2 would otherwise leave 0.30000000000000004.
  const balance = Math.round((Number(order.balance) + Number(amount)) * 100) / 100
  return store(state, { ...order, balance, references: [...references, String(reference)] })
}

function requireOrder(state: PortalState, idcustomerorder: unknown): Row {
  const order = state.tables.get('customerorder', idcustomerorder)
  if (!order) throw new Refusal(404, 'Encomenda não encontrada.')
  return order
}

/**
 * Takes the complete order, not just the changed fields: callers spread the known row first.
 */
function store(state: PortalState, order: Row): Row {
  state.tables.put('customerorder', String(order.idcustomerorder), order)
  return order
}
