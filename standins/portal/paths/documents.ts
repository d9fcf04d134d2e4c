/*
 * Takes in the sales and returns of the checkouts and lets them be found and loaded again. Each
 * upload also brings the records that depend on it up to date: fiscal data, covenant debts, the
 * customer's order and returnables. Terminals may send a document more than once, for instance
 * after cancelling it, so debts are keyed by payment to book them once. A document counts as
 * cancelled by its own status or by a row in `documentcancellation`. The use of an exchange
 * voucher isn't stored but replayed from the payments of all documents.
 */
import { type Paths, Refusal } from '../answer'
import { asList } from '../asList'
import { formatTime, type PortalState, parseTime } from '../PortalState'
import { encodeData } from '../payload'
import type { Row } from '../tables'
import { authorize, cancelFiscal } from './fiscal'
import { bookUsedReturnables } from './returnables'

export const documents: Paths = {
  'POST /synchronize/document': (state, { fields, iddevice }) => {
    const uploaded: Row[] = JSON.parse(String(fields.document ?? '[]'))
    // A document without product lines isn't stored; its id goes back under `skipped`.
    const isValid = (document: Row) => asList(document.documentproduct).length > 0
    const accepted = uploaded.filter(isValid)
    for (const document of accepted) {
      const iddocument = String(document.iddocument)
      // Must come before `getNumbering`, which reads the table `fiscal`. A contingency already
      // known there keeps its numbers.
      if (isContingency(document) && !state.tables.get('fiscal', iddocument)) authorizeContingency(state, document)
      // The numbering is spread after the document, so the authority's numbers replace those the
      // terminal sent.
      state.tables.put('document', iddocument, { ...document, ...getNumbering(state, document), iddevice })
      if (document.status === 'cancelled') cancelFiscal(state, iddocument)
      bookCovenants(state, document)
      closeCustomerOrder(state, document)
      bookUsedReturnables(state, document)
    }
    // The spread keeps the device's other fields. An upload with nothing accepted leaves
    // `lastsale` alone.
    const device = state.tables.get('device', iddevice)
    if (accepted.length > 0) state.tables.put('device', iddevice, { ...device, lastsale: formatTime(state.now()) })

    return {
      skipped: uploaded.filter(document => !isValid(document)).map(document => document.iddocument),
      documents: accepted
        .filter(isContingency)
        .map(document => ({ iddocument: document.iddocument, ...getNumbering(state, document) })),
    }
  },

  /** What the back office cancelled; the store keeps it under `documentcancellation`. */
  'POST /synchronize/documentcancellation': (state, { fields }) => {
    const cancelled = state.tables.page('documentcancellation', {
      since: parseTime(fields.synchronization),
      offset: Number(fields.offset) || 0,
      limit: Number(fields.limit) || 500,
    })
    const time = formatTime(state.now())
    // A cancellation without a time of its own gets the present one.
    return { data: encodeData(cancelled.map(row => ({ reference: row.iddocument, cancelled: row.cancelled ?? time }))) }
  },

  'GET /document/search': (state, { fields }) => {
    // Matches from the start of the number: `12` finds 12 and 120. An empty one finds every active
    // sale.
    const number = String(fields.documentnumber ?? '')
    const found = state.tables
      .list('document')
      .filter(document => document.operation === 'sale' && isActive(state, document))
      .filter(document => String(document.document_number).startsWith(number))
      .reverse()
    return { documents: found.slice(0, Number(fields.limit) || 20).map(withoutRows) }
  },

  'GET /document/load': (state, { fields }) => {
    const document = state.tables.get('document', fields.iddocument)
    if (!document) throw new Refusal(404, 'Venda não encontrada.')
    return { document }
  },

  'GET /document/search-exchange-voucher': (state, { fields }) => {
    // Compared as numbers, so leading zeros don't matter: `0012` finds 12.
    const voucher = state.tables
      .list('document')
      .find(
        document =>
          document.operation === 'sale-return' && Number(document.document_number) === Number(fields.documentnumber),
      )
    return { document: voucher ? { ...withoutRows(voucher), ...describeVoucherUse(state, voucher) } : null }
  },
}

function isContingency(document: Row): boolean {
  return Number(document.contingency) === 1 && Boolean(document.sale_key)
}

/** What the tax authority knows a contingency by: its first transmission may have been answered too late. */
function getNumbering(state: PortalState, document: Row): Row {
  // Other documents and unknown contingencies get an empty object, which changes nothing when
  // spread.
  const known = isContingency(document) ? state.tables.get('fiscal', document.iddocument) : null
  if (!known) return {}
  const { fiscalmodel, documentnumber, documentseries, fiscalkey } = known
  return {
    model: fiscalmodel,
    document_number: documentnumber,
    document_series: documentseries,
    sale_key: fiscalkey,
  }
}

/**
 * Hands over the numbers and key that the document already carries, converted to the types
 * `authorize` takes.
 */
function authorizeContingency(state: PortalState, document: Row): void {
  authorize(state, String(document.iddocument), {
    model: String(document.model),
    number: Number(document.document_number),
    series: Number(document.document_series),
    key: String(document.sale_key),
  })
}

/** Notes what a customer owes for a sale on the covenant, and forgets it when the sale is cancelled. */
function bookCovenants(state: PortalState, document: Row): void {
  for (const payment of asList(document.documentpayment)) {
    if (payment.paymentmethod_type !== 'covenant' || !payment.idcustomer) continue
    // The payment's id becomes the receivable's, so a document sent again finds its debt and
    // doesn't reset what was settled since.
    const idreceivable = String(payment.iddocumentpayment)
    if (document.status !== 'active') state.tables.remove('receivable', idreceivable)
    else if (!state.tables.get('receivable', idreceivable)) {
      // One installment, due in 30 days.
      state.tables.put('receivable', idreceivable, {
        idreceivable,
        idcustomer: payment.idcustomer,
        financecode: `V-${document.document_number}`,
        installment: 1,
        installments: 1,
        issuedate: formatTime(state.now()).slice(0, 10),
        duedate: formatTime(new Date(state.now().getTime() + 30 * 86_400_000)).slice(0, 10),
        totalinstallment: Number(payment.total_payment),
        settled: 0,
      })
    }
  }
}

/** Closes the order whose deposit this sale used: the sale hands the goods over. */
function closeCustomerOrder(state: PortalState, document: Row): void {
  const order = state.tables.get('customerorder', document.id_customer_order)
  // A cancelled sale doesn't close the order. `collected` is what later keeps the order from being
  // cancelled or reserved.
  if (!order || document.status !== 'active') return
  state.tables.put('customerorder', String(order.idcustomerorder), { ...order, status: 'collected', reservedby: null })
}

function isActive(state: PortalState, document: Row): boolean {
  return document.status === 'active' && !state.tables.get('documentcancellation', document.iddocument)
}

/**
 * What the sales of all checkouts have taken from a voucher: everything, once its rest went out in cash. A cancelled sale
 * gives back what it had paid with it; the cash stays with the customer.
 */
function describeVoucherUse(state: PortalState, { iddocument, total_document, exchange_voucher_used }: Row): Row {
  // Each use is a step from the sum so far to the next. On a voucher of 100, a payment of 30 gives
  // 30, a closing one then gives 100, and cancelling the first gives 70.
  const total = Number(total_document)
  const uses = state.tables.list('document').flatMap(document =>
    asList(document.documentpayment)
      .filter(payment => payment.iddocumentreturn === iddocument)
      .flatMap(payment => {
        const amount = Number(payment.total_payment)
        const isClosing = Number(payment.exchange_voucher_closed) === 1
        const paid = { time: parseTime(document.created), use: (used: number) => (isClosing ? total : used + amount) }
        // The back office's cancellation goes first; without one the document's own time is taken.
        const { cancelled } = state.tables.get('documentcancellation', document.iddocument) ?? document
        // Without a readable time the return goes to the end, so it can't come before its own
        // payment.
        const returned = { time: parseTime(cancelled) || Number.MAX_SAFE_INTEGER, use: (used: number) => used - amount }
        return isActive(state, document) ? [paid] : [paid, returned]
      }),
  )
  // The order matters because a closing payment sets the sum to the total instead of adding to it.
  const inOrder = uses.sort((one, other) => one.time - other.time)
  const used = Math.round(inOrder.reduce((sum, { use }) => use(sum), 0) * 100) / 100
  // Below the total, the mark the document came with is kept.
  return {
    exchange_voucher_used_value: used,
    exchange_voucher_used: used >= total ? 'S' : exchange_voucher_used,
  }
}

/** A found document carries the back office's id; its lines come when it is loaded. */
function withoutRows({ documentproduct, documentpayment, ...document }: Row): Row {
  return { ...document, __iddocument: document.iddocument }
}
