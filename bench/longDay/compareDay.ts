import { sumBy, sumOf } from '../../src/app/helper/Function/lists'
import { formatMoney } from '../../src/app/helper/Function/numbers'
import type { CashierControlMovementRecord } from '../../src/app/type/database'
import { findTwice } from '../findRecordFaults'
import { readBooks, sumCents, type WholeDocument } from '../monkey/readBooks'
import type { Closing } from './closeTill'
import { FIRST_COMANDA } from './hours'
import { METHODS, type Method, OPENING_CENTS } from './Tally'
import type { Till } from './Till'

/** A figure as somebody states it and as the tally has it, NaN where a line is missing. Cents, unless it is a count. */
export type Comparison = [what: string, stated: number, tallied: number, unit?: 'count']

/** What is wrong, in words; null where the two agree. */
export function describeDifference([what, stated, tallied, unit]: Comparison): string | null {
  if (stated === tallied) return null
  const write = (figure: number) => (unit === 'count' ? String(figure) : formatMoney(figure / 100))
  return Number.isNaN(stated)
    ? `${what}: falta a linha de ${write(tallied)}.`
    : `${what}: ${write(stated)} em vez de ${write(tallied)}.`
}

const EACH_METHOD = Object.entries(METHODS) as [Method, string][]

/** Every figure that drawer, printout, reports, bank and Portal state about a closed checkout. */
export async function compareDay(till: Till, closing: Closing): Promise<Comparison[]> {
  const { terminal, tally, cards } = till
  const comparisons: Comparison[] = [
    ['gaveta', Math.round(closing.proposedCash * 100), tally.drawer],
    ...comparePrintout(till, closing.printout),
    ...compareReports(till, closing),
    ['cartões cobrados', await sumCharges(till), sumOf(cards.map(method => tally.paid[method]))],
    ['cartões sem confirmação', terminal.card.held().length, 0, 'count'],
    ...(await comparePortal(till)),
  ]
  return comparisons.map(([what, ...figures]): Comparison => [`${till.name}, ${what}`, ...figures])
}

/** Without the charges that no sale has and that the operator was told to take back: he does so at the card machine. */
async function sumCharges({ terminal, pendingCards }: Till): Promise<number> {
  const payments = (await readBooks(terminal)).flatMap(({ documentpayment }) => documentpayment)
  const sold = new Set(payments.map(({ card_nsu }) => card_nsu))
  const charged = terminal.card.ledger().filter(({ state }) => state === 'confirmed')
  return sumCents(
    charged.filter(({ nsu }) => sold.has(nsu) || !pendingCards.has(nsu)),
    'value',
  )
}

/** What only the whole store can get wrong: a comanda paid and still open, a coupon too many, a number used twice. */
export async function compareStore(tills: readonly Till[]): Promise<Comparison[]> {
  const { portal } = tills[0].terminal
  const open = (await portal.records('presale')).filter(({ identificator }) => Number(identificator) >= FIRST_COMANDA)
  const coupons = await portal.records('fiscal')
  const numbers = coupons.map(row => `${row.fiscalmodel}/${row.documentseries}/${row.documentnumber}`)
  const pix = (await portal.records('pixpayment')).filter(({ status }) => status === 'approved')
  const authorized = coupons.filter(({ fiscalstatus }) => fiscalstatus === 'authorized')
  return [
    ['Portal, comandas ainda abertas', open.length, 0, 'count'],
    ['Pix recebidos', sumCents(pix, 'transaction_amount'), sumBy(tills, ({ tally }) => tally.pix)],
    ['Portal, números fiscais repetidos', findTwice(numbers).length, 0, 'count'],
    ['Portal, cupons autorizados', authorized.length, sumBy(tills, ({ tally }) => tally.sales), 'count'],
  ]
}

const withoutAccents = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '')

/** Compares the first line with this label below a heading. Only a line without an amount may be left out. */
function compareLine(
  paper: string,
  text: string,
  [heading, label]: [heading: string, label: string],
  tallied: number,
  mayLack = tallied === 0,
): Comparison {
  const [, below = ''] = withoutAccents(text).split(withoutAccents(heading))
  const [section] = below.split('Resumo: ')
  const [, figure] = new RegExp(`^${withoutAccents(label)}:? +(.*\\d) *$`, 'm').exec(section) ?? []
  const missing = mayLack ? 0 : Number.NaN
  const stated = figure ? Number(figure.replace(/[^\d-]/g, '')) : missing
  const what = `${paper}, ${heading.replace(' (', '')}, ${label}`
  return label.startsWith('Qtde') ? [what, stated, tallied, 'count'] : [what, stated, tallied]
}

function comparePrintout({ tally }: Till, printout: string): Comparison[] {
  const line = (heading: string, label: string, tallied: number, mayLack?: boolean) =>
    compareLine('fechamento impresso', printout, [heading, label], tallied, mayLack)
  const refunded = tally.moved['cash-refund']
  return [
    line('Resumo de vendas', 'Total final', tally.sold - tally.returned),
    line('Resumo de vendas', 'Cancelamentos', tally.cancelled),
    line('Resumo de vendas', 'Devolução', tally.returned),
    line('Resumo de vendas', 'Qtde de vendas', tally.sales),
    line('Resumo: Dinheiro', 'Abertura', OPENING_CENTS),
    line('Resumo: Dinheiro', 'Reforços', tally.moved.reinforcement),
    line('Resumo: Dinheiro', 'Sangrias', tally.moved.bleed),
    line('Resumo: Dinheiro', 'Devoluções em dinheiro', refunded),
    line('Resumo: Dinheiro', 'Total em caixa', tally.drawer),
    line('Resumo: Dinheiro', 'Informado', tally.drawer),
    ...EACH_METHOD.flatMap(([method, name]) => [
      line(`Resumo: ${name} (`, 'Vendas', tally.paid[method]),
      line(`Resumo: ${name} (`, 'Diferença', 0, tally.paid[method] === 0),
    ]),
  ]
}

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

async function comparePortal({ terminal, tally }: Till): Promise<Comparison[]> {
  const { deviceId } = (await terminal.state('HelperSettings')).server
  const readOwn = async <Row>(table: string) =>
    (await terminal.portal.records(table)).filter(({ iddevice }) => iddevice === deviceId) as Row[]
  const documents = await readOwn<WholeDocument>('document')
  const having = (operation: string, status: string) =>
    documents.filter(document => document.operation === operation && document.status === status)
  const sales = having('sale', 'active')
  const cashiers = (await readOwn<PortalCashier>('cashiercontrol')).filter(({ closed }) => closed)
  const movements = cashiers.flatMap(cashier => cashier.cashiercontrolmovement)
  const countedCash = cashiers
    .flatMap(cashier => cashier.cashiercontrolpaymentmethod)
    .filter(row => row.operation === 'close' && row.idpaymentmethod === 'dinheiro')
  const paidBy = (method: Method) =>
    sales.flatMap(sale => sale.documentpayment).filter(payment => payment.idpaymentmethod === method)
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
