/*
 * Sets what the bench tallied against what the closed checkouts, their card charges and the Portal
 * state. Each comparison holds a label, the figure found and the figure tallied, in cents unless
 * marked as a count, and equal pairs are returned too. A till must be closed and its documents
 * sent before its day is compared, which closeTill does. The store's comparison adds up all
 * tallies, so it needs every till to be finished.
 */
import { sumBy, sumOf } from '../../src/app/helper/Function/lists'
import type { CashierControlMovementRecord } from '../../src/app/type/database'
import { findTwice } from '../findRecordFaults'
import { readBooks, sumCents, type WholeDocument } from '../monkey/readBooks'
import type { Closing } from './closeTill'
import { type Comparison, compareLine, comparePrintout, EACH_METHOD } from './comparePrintout'
import { FIRST_COMANDA } from './hours'
import type { Method } from './Tally'
import type { Till } from './Till'

/** Every figure that drawer, printout, reports, bank and Portal state about a closed checkout. */
export async function compareDay(till: Till, closing: Closing): Promise<Comparison[]> {
  const { terminal, tally, cards } = till
  // The closing screen's cash is in reais, and floating point needs the rounding: 19.99 * 100 is
  // 1998.9999999999998, which becomes 1999.
  const comparisons: Comparison[] = [
    ['gaveta', Math.round(closing.proposedCash * 100), tally.drawer],
    ...comparePrintout(tally, closing.printout),
    ...compareReports(till, closing),
    ['cartões cobrados', await sumCharges(till), sumOf(cards.map(method => tally.paid[method]))],
    ['cartões sem confirmação', terminal.card.held().length, 0, 'count'],
    ...(await comparePortal(till)),
  ]
  // The rest keeps the optional 'count' mark behind the two figures.
  return comparisons.map(([what, ...figures]): Comparison => [`${till.name}, ${what}`, ...figures])
}

/** Without the charges that no sale has and that the operator was told to take back: he does so at the card machine. */
async function sumCharges({ terminal, pendingCards }: Till): Promise<number> {
  // Payments are not filtered by status, so a cancelled sale's charge counts while it is
  // 'confirmed'. The tally has taken that amount off, so both sides meet only once the charge is
  // undone.
  const payments = (await readBooks(terminal)).flatMap(({ documentpayment }) => documentpayment)
  const sold = new Set(payments.map(({ card_nsu }) => card_nsu))
  const charged = terminal.card.ledger().filter(({ state }) => state === 'confirmed')
  // A charge is left out only if it is pending and no sale has it. One that is neither sold nor
  // pending stays in, and makes the sum differ from the tally.
  return sumCents(
    charged.filter(({ nsu }) => sold.has(nsu) || !pendingCards.has(nsu)),
    'value',
  )
}

/** What only the whole store can get wrong: a comanda paid and still open, a coupon too many, a number used twice. */
export async function compareStore(tills: readonly Till[]): Promise<Comparison[]> {
  // The checkouts share one Portal, so the first one's will do.
  const { portal } = tills[0].terminal
  // Lower numbers are not the day's comandas; an identificator that is no number becomes NaN and
  // is left out too.
  const open = (await portal.records('presale')).filter(({ identificator }) => Number(identificator) >= FIRST_COMANDA)
  const coupons = await portal.records('fiscal')
  // Taken from all coupons whatever their status, since a number must not come back even after a
  // cancellation.
  const numbers = coupons.map(row => `${row.fiscalmodel}/${row.documentseries}/${row.documentnumber}`)
  const pix = (await portal.records('pixpayment')).filter(({ status }) => status === 'approved')
  // The tally's sales go down with each cancellation, so a cancelled sale's coupon must no longer
  // be 'authorized' here.
  const authorized = coupons.filter(({ fiscalstatus }) => fiscalstatus === 'authorized')
  return [
    ['Portal, comandas ainda abertas', open.length, 0, 'count'],
    ['Pix recebidos', sumCents(pix, 'transaction_amount'), sumBy(tills, ({ tally }) => tally.pix)],
    ['Portal, números fiscais repetidos', findTwice(numbers).length, 0, 'count'],
    ['Portal, cupons autorizados', authorized.length, sumBy(tills, ({ tally }) => tally.sales), 'count'],
  ]
}

/**
 * Both reports were made after a restart, so they show what the terminal had stored. Methods that
 * took nothing are compared as well, with zero.
 */
function compareReports({ tally }: Till, { salesSummary, paymentsReport }: Closing): Comparison[] {
  const inSummary = (heading: string, label: string, tallied: number) =>
    compareLine('resumo diário', salesSummary, [heading, label], tallied)
  const inPayments = (label: string, tallied: number) =>
    compareLine('relatório de pagamentos', paymentsReport, ['Total por meio de pagamento', label], tallied)
  return [
    inSummary('RESUMO DAS VENDAS', 'Total', tally.sold),
    inSummary('RESUMO DAS VENDAS', 'Qtde de vendas', tally.sales),
    inPayments('TOTAL', tally.sold),
    ...EACH_METHOD.flatMap(([method, name]) => [
      inSummary('FORMAS DE PAGAMENTO', name, tally.paid[method]),
      inPayments(name, tally.paid[method]),
    ]),
  ]
}

type PortalCashier = {
  closed?: string
  cashiercontrolmovement: CashierControlMovementRecord[]
  cashiercontrolpaymentmethod: { operation: string; idpaymentmethod: string; amount: number }[]
}

/**
 * A cancelled sale of 1000 cents leaves the active sales and joins the cancelled ones, as in the
 * tally, while the number of documents stays the same.
 */
async function comparePortal({ terminal, tally }: Till): Promise<Comparison[]> {
  const { deviceId } = (await terminal.state('HelperSettings')).server
  // The Portal holds the records of both checkouts; iddevice picks this one's. The row type is a
  // mere cast that nothing checks.
  const readOwn = async <Row>(table: string) =>
    (await terminal.portal.records(table)).filter(({ iddevice }) => iddevice === deviceId) as Row[]
  const documents = await readOwn<WholeDocument>('document')
  const having = (operation: string, status: string) =>
    documents.filter(document => document.operation === operation && document.status === status)
  const sales = having('sale', 'active')
  // A cashier still open drops out here together with its movements and its counted cash, so those
  // figures fall short as well.
  const cashiers = (await readOwn<PortalCashier>('cashiercontrol')).filter(({ closed }) => closed)
  const movements = cashiers.flatMap(cashier => cashier.cashiercontrolmovement)
  // closeTill typed the tally's drawer as the counted cash, so this shows whether the count
  // reached the Portal unchanged.
  const countedCash = cashiers
    .flatMap(cashier => cashier.cashiercontrolpaymentmethod)
    .filter(row => row.operation === 'close' && row.idpaymentmethod === 'dinheiro')
  // Goes through active sales only, because the tally takes a cancelled sale's payments off its
  // methods.
  const paidBy = (method: Method) =>
    sales.flatMap(sale => sale.documentpayment).filter(payment => payment.idpaymentmethod === method)
  // The operations are the keys of the tally's moved amounts, so those keys must stay spelled as
  // the Portal's records have them, or the sum finds no movement.
  const movedBy = (operation: string) => movements.filter(movement => movement.operation === operation)
  return [
    ['Portal, documentos', documents.length, tally.documents, 'count'],
    ['Portal, vendas', sumCents(sales, 'total_document'), tally.sold],
    ['Portal, cancelamentos', sumCents(having('sale', 'cancelled'), 'total_document'), tally.cancelled],
    ['Portal, devoluções', sumCents(having('sale-return', 'active'), 'total_document'), tally.returned],
    ['Portal, caixas fechados', cashiers.length, 1, 'count'],
    ['Portal, dinheiro contado', sumCents(countedCash, 'amount'), tally.drawer],
    ...EACH_METHOD.map(
      ([method, name]): Comparison => [
        `Portal, ${name}`,
        sumCents(paidBy(method), 'total_payment'),
        tally.paid[method],
      ],
    ),
    ...Object.entries(tally.moved).map(
      ([operation, cents]): Comparison => [`Portal, ${operation}`, sumCents(movedBy(operation), 'amount'), cents],
    ),
  ]
}
