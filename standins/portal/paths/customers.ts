/*
 * Answers what a checkout asks about customers: who they are, what they owe, what they bought, and
 * which club or VIP rights they have. Debt and cashback are not read straight from the customer's
 * row but worked out at each request from receivables and uploaded sales, so payments and
 * cancellations count at once. Paying settles receivables and keeps a payment record, which the
 * statement later lists as a credit. Codes and names are normalized before any comparison, and
 * answers built from a customer's row leave out the PIN.
 */
import { randomUUID } from 'node:crypto'
import { type Paths, Refusal } from '../answer'
import { asList } from '../asList'
import { formatTime, type PortalState } from '../PortalState'
import type { Row } from '../tables'

/** The customer without his PIN, which no terminal ever gets to see. */
const withoutPin = ({ covenantpin: _pin, ...customer }: Row): Row => customer

export const customers: Paths = {
  'GET /customer/search': (state, { fields }) => {
    // A name takes precedence; the CPF or CNPJ is compared only when no name is given.
    const name = plain(fields.name)
    const found = state.tables
      .list('customer')
      .filter(customer => (name ? matchesText(customer, name) : sameCode(customer.cpfcnpj, fields.cpfcnpj)))
    // Balances are worked out after the cut to 20, as each one goes through all receivables and
    // documents.
    return { customer: found.slice(0, 20).map(customer => withBalances(state, customer)) }
  },

  'GET /customer': (state, { fields }) => {
    const customer = state.tables.get('customer', fields.idcustomer)
    if (!customer) throw new Refusal(404, 'Cliente não encontrado.')
    return { customer: withoutPin(customer) }
  },

  'POST /customer/create-or-update': (state, { fields }) => {
    // These four describe the request, not the customer, and are taken out so that they don't end
    // up in his record.
    const { iddevice, idcontract, iduser, version, ...form } = fields
    // The id decides first, then the CPF or CNPJ, so a form without an id updates the existing
    // customer. Without either, a new one is created.
    const known =
      state.tables.get('customer', form.idcustomer) ??
      state.tables.list('customer').find(customer => sameCode(customer.cpfcnpj, form.cpfcnpj))
    const idcustomer = String(known?.idcustomer ?? randomUUID())
    // Later spreads win: the form overrides the known record, fields it leaves out survive, and
    // `active` holds only where neither gives a status.
    const customer: Row = { status: 'active', ...known, ...form, idcustomer }
    state.tables.put('customer', idcustomer, customer)
    return { customer: withoutPin(customer) }
  },

  'GET /customer/covenant': (state, { fields }) => {
    const customer = findCustomer(state, fields.cpfcnpj)
    const record = withBalances(state, customer)
    // Amounts go out as text with two decimals, 12.5 as `12.50`, and replace the numbers of the
    // record.
    const asText = ['covenantlimit', 'covenantdebt', 'cashback'].map(field => [
      field,
      Number(record[field] ?? 0).toFixed(2),
    ])
    return { customer: { ...record, ...Object.fromEntries(asText) } }
  },

  'POST /customer/covenant/authorize': (state, { fields }) => {
    const customer = findCustomer(state, fields.cpfcnpj)
    // A customer without a PIN is refused too; otherwise a missing PIN would equal one left out of
    // the request.
    if (!customer.covenantpin || customer.covenantpin !== fields.pin)
      throw new Refusal(403, 'Senha do convênio inválida.')
    return {}
  },

  'GET /customer/fidelity/list': (state, { fields }) => {
    // Doesn't use `findCustomer`, because an unknown customer is an ordinary answer here, not a
    // 404.
    const customer = state.tables.list('customer').find(known => sameCode(known.cpfcnpj, fields.cpfcnpj))
    const participant = customer?.fidelity === true
    return {
      participant,
      idpricelist: participant && customer?.idpricelist ? [customer.idpricelist] : [],
      idfidelity: participant ? [customer?.idcustomer] : [],
      customername: customer?.name ?? null,
    }
  },

  'GET /customer/vip': (state, { fields }) => {
    const customer = state.tables.list('customer').find(known => sameCode(known.cpfcnpj, fields.cpfcnpj))
    const vip = customer?.vip === true
    return {
      vip,
      customername: customer?.name ?? null,
      idvipmember: vip ? customer?.idcustomer : null,
      limits: customer?.viplimits ?? [],
    }
  },

  'GET /customer/last-purchases': (state, { fields }) => {
    const customer = state.tables.get('customer', fields.idcustomer)
    // An unknown customer has no code, and `sameCode` never matches an empty one, so he gets no
    // sales.
    const bought = state.tables
      .list('document')
      .filter(document => document.operation === 'sale' && sameCode(document.customer_cpf_cnpj, customer?.cpfcnpj))
      .reverse()
    const recent = bought.map(document => ({
      iddocument: document.iddocument,
      realizeddate: document.created,
      totaldocument: document.total_document,
      items: ((document.documentproduct ?? []) as Row[]).map(line => ({
        idproduct: line.idproduct,
        productreference: line.product_code,
        productname: line.product_name,
        quantity: line.quantity,
        unit: line.unit,
        price: line.price,
      })),
    }))
    // Uploaded sales come first and the table `purchase` fills up what is left of the ten.
    const earlier = state.tables.list('purchase').filter(({ idcustomer }) => idcustomer === fields.idcustomer)
    return { purchases: [...recent, ...earlier].slice(0, 10) }
  },

  'GET /customer/finance/list': (state, { fields }) => {
    const customer = findCustomer(state, fields.cpfcnpj)
    // In the answer `totalinstallment` is the open part: 100 with 30 settled shows as 70.
    const installments = openReceivables(state, customer.idcustomer)
    return {
      idcustomer: customer.idcustomer,
      customername: customer.name,
      customercpfcnpj: customer.cpfcnpj,
      totalpending: cents(installments.reduce((sum, row) => sum + openValue(row), 0)),
      installments: installments.map(row => ({ ...row, totalinstallment: openValue(row) })),
    }
  },

  /** Settles the oldest installments first. */
  'POST /customer/finance/pay': (state, { fields }) => {
    // Paying 100 on installments of 60 and 70 settles 60 and 40. Paying 150 settles both, leaves
    // 20 over and reports 130.
    const value = Number(fields.paymentValue)
    let left = value
    for (const row of openReceivables(state, fields.idcustomer)) {
      const settled = Math.min(left, openValue(row))
      left = cents(left - settled)
      state.change('receivable', [{ ...row, settled: cents(Number(row.settled) + settled) }])
    }
    const settledValue = cents(value - left)
    // No payment is recorded when nothing was open, so the statement shows no empty credit.
    if (settledValue > 0) {
      state.keep('receivablepayment', { idcustomer: fields.idcustomer, value: settledValue, tef: fields.tef })
    }
    return { settledValue }
  },

  'GET /customer/finance/statement': (state, { fields }) => {
    const customer = state.tables.get('customer', fields.idcustomer) ?? findCustomer(state, fields.cpfcnpj)
    const periodDays = Number(fields.periodDays) || 0
    // Dates are compared as text, year first. Without a period a fixed early date stands in, so
    // that entries since then are listed.
    const cutoffDate = periodDays
      ? formatTime(new Date(state.now().getTime() - periodDays * 86_400_000)).slice(0, 10)
      : '2000-01-01'
    // Receivables count with their full value, not the open part, since the payments appear as
    // credits of their own.
    const all = [
      ...state.tables
        .list('receivable')
        .filter(row => row.idcustomer === customer.idcustomer)
        .map(row => ({
          date: String(row.issuedate),
          type: 'debit',
          documentnumber: row.financecode,
          value: Number(row.totalinstallment),
        })),
      ...state.tables
        .list('receivablepayment')
        .filter(row => row.idcustomer === customer.idcustomer)
        .map(row => ({ date: String(row.received), type: 'credit', documentnumber: null, value: Number(row.value) })),
    ].sort((a, b) => (a.date < b.date ? -1 : 1))
    // What came before the cutoff is summed up in the opening balance: a debit of 100 and a credit
    // of 30 give 70, which is what he owed.
    const before = all.filter(entry => entry.date < cutoffDate)
    return {
      customername: customer.name,
      customercpfcnpj: customer.cpfcnpj,
      cutoffDate,
      periodDays,
      initialBalance: cents(before.reduce((sum, { type, value }) => sum + (type === 'credit' ? -value : value), 0)),
      entries: all.filter(entry => entry.date >= cutoffDate),
    }
  },

  'POST /cep': (state, { fields }) => {
    // The postal code is looked up without its hyphen, `01310-100` as `01310100`. An unknown one
    // gives an empty answer rather than an error.
    const found = state.tables.get('postalcode', letters(fields.cep))
    if (!found) return {}
    const { cep, estado, localidade, bairro, logradouro, ibge } = found
    const address = { neighborhood: bairro, address: logradouro, addressNumber: '', addressComplement: '' }
    return { cep, statename: estado, cityname: localidade, idcity: ibge, ...address }
  },
}

/** The customer with what he owes, and with the cashback that the sales of all checkouts have left him. */
function withBalances(state: PortalState, customer: Row): Row {
  // Open receivables are added to the debt in the customer's own row.
  const owed = openReceivables(state, customer.idcustomer).reduce((sum, row) => sum + openValue(row), 0)
  // Cancelled sales don't count, so their cashback returns by itself: 20 less a payment of 7.50
  // shows 12.50, and 20 again after the cancellation. The result must not be written back, or the
  // same sales would be deducted twice.
  const spent = state.tables
    .list('document')
    .filter(document => document.status === 'active' && !state.tables.get('documentcancellation', document.iddocument))
    .flatMap(document => asList(document.documentpayment))
    .filter(payment => payment.paymentmethod_type === 'cashback' && payment.idcustomer === customer.idcustomer)
    .reduce((sum, payment) => sum + Number(payment.total_payment), 0)
  return {
    ...withoutPin(customer),
    covenantdebt: cents(Number(customer.covenantdebt ?? 0) + owed),
    cashback: cents(Number(customer.cashback ?? 0) - spent),
  }
}

/** Finds a customer by CPF or CNPJ, or by the number on his card. */
function findCustomer(state: PortalState, code: unknown): Row {
  const customer = state.tables
    .list('customer')
    .find(known => sameCode(known.cpfcnpj, code) || sameCode(known.reference, code))
  if (!customer) throw new Refusal(404, 'Cliente não encontrado.')
  return customer
}

/**
 * Oldest due date first, the order in which a payment settles them. Fully settled rows drop out.
 */
function openReceivables(state: PortalState, idcustomer: unknown): Row[] {
  return state.tables
    .list('receivable')
    .filter(row => row.idcustomer === idcustomer && openValue(row) > 0)
    .sort((a, b) => (String(a.duedate) < String(b.duedate) ? -1 : 1))
}

/**
 * Needs both fields: an undefined one gives NaN, and the row would not count as open.
 */
function openValue(row: Row): number {
  return cents(Number(row.totalinstallment) - Number(row.settled))
}

/**
 * Expects `text` already passed through `plain`. Part of a phone, CPF or CNPJ is enough from four
 * characters on, as shorter pieces would match too many; the card number must match whole.
 */
function matchesText(customer: Row, text: string): boolean {
  const isPartOf = (number: unknown) => letters(text).length >= 4 && letters(number).includes(letters(text))
  return (
    plain(customer.name).includes(text) ||
    sameCode(customer.reference, text) ||
    [customer.phone, customer.cpfcnpj].some(isPartOf)
  )
}

/**
 * Two empty codes are not the same, or all customers without a CPF would be taken for one.
 */
function sameCode(a: unknown, b: unknown): boolean {
  return letters(a) !== '' && letters(a) === letters(b)
}

/**
 * Keeps letters as well as digits, so `ab-12.3` becomes `AB123`.
 */
function letters(value: unknown): string {
  return String(value ?? '')
    .replace(/[^0-9a-z]/gi, '')
    .toUpperCase()
}

/**
 * NFD splits an accent from its letter so that it can be dropped: `João` becomes `joao`.
 */
function plain(value: unknown): string {
  return String(value ?? '')
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .trim()
    .toLowerCase()
}

function cents(value: number): number {
  return Math.round(value * 100) / 100
}
