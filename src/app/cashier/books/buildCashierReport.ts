/*
 * Turns the stored figures of one shift into the pieces of its printout. buildCashierReport reads
 * the data once and passes it with one shared slip to the add functions, which return no text but
 * append their sections, so the order of the calls is the order on paper. Settings and the data at
 * hand decide which sections appear. addSellers has to be awaited because it looks up names:
 * otherwise its rows would land behind the products or the closing lines.
 */
import type { AppState } from '@/core/store'
import { dateLibrary } from '@/helper/Function/dates'
import { getSellerDisplayName } from '@/helper/Function/findUsers'
import { groupBy } from '@/helper/Function/lists'
import { formatMoney, formatNumber, roundDecimals } from '@/helper/Function/numbers'
import { isMasculineWord } from '@/helper/Function/text'
import {
  countPrimaryDocuments,
  hasServiceSale,
  isActive,
  splitDocumentTotalsByKind,
  sumQuantities,
} from '@/payment/records/documentKinds'
import { sumAmounts } from '@/payment/records/sumAmounts'
import type { DocumentPaymentRecord, DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { CashierSlip, formatInstant } from './CashierSlip'
import { type CashierReportData, NO_PAYMENT_METHOD, readCashierReportData } from './cashierReportData'

/**
 * Adds up documents of any status; a caller that wants only the valid ones filters with isActive
 * first.
 */
const total = (documents: DocumentRecord[]) => sumAmounts(documents, document => document.total_document)

/** Whole, or with three decimals when there are any. */
const formatQuantity = (quantity: number) => formatNumber(quantity, Number.isInteger(quantity) ? 0 : 3)

/**
 * 3725 seconds become 01:02:05. Hours do not turn into days, so 30 hours read 30:00:00, and an end
 * before the start gives 00:00:00.
 */
function formatDuration(start: Date, end: Date): string {
  const seconds = Math.max(0, Math.floor((Number(end) - Number(start)) / 1000))
  const parts = [Math.floor(seconds / 3600), Math.floor((seconds % 3600) / 60), seconds % 60]
  return parts.map(part => String(part).padStart(2, '0')).join(':')
}

/** The report of a shift: partial while the cashier is open, else its closing. `reportText` leaves out printer commands. */
export async function buildCashierReport(
  { HelperSettings: settings }: Pick<AppState, 'HelperSettings'>,
  idcashiercontrol: string,
  { reportText = false } = {},
): Promise<string[]> {
  const data = await readCashierReportData(settings, idcashiercontrol)
  const { cashier, isPartial, end } = data
  const slip = new CashierSlip(settings, isPartial ? 'Parcial de caixa' : 'Fechamento de caixa', { reportText })
    .row('Terminal', settings.general.terminalNumber ?? '')
    .row('Operador', cashier.user_name ?? '')
    .row('Abertura', formatInstant(cashier.opened))
  if (isPartial) slip.row('Status', 'Em aberto (parcial)')
  else slip.row('Fechamento', formatInstant(end))
  slip.row(isPartial ? 'Tempo decorrido' : 'Tempo total', formatDuration(cashier.opened, end)).dashes()

  addSummary(slip, settings, data, data.sales, 'venda', data.returns)
  addServices(slip, data)
  addKinds(slip, data)
  addPaymentMethods(slip, settings, data)
  if (settings.cashier.printDetailedPaymentMethods) addPaymentDetails(slip, data)
  if (settings.delivery?.active) addOperationTypes(slip, data)
  addBudgetsAndMovements(slip, settings, data)
  if (settings.general.activeSellerControl) await addSellers(slip, data)
  // A limit that is unset or not a number becomes 0, for which addProducts prints nothing.
  addProducts(slip, data, Number(settings.cashier.printProductsLimit) || 0)
  return slip.finish()
}

/**
 * Serves sales and budgets alike; kind chooses the wording and whether returns have a row. For
 * budgets the returns default to an empty list, so nothing is taken off their final total.
 */
function addSummary(
  slip: CashierSlip,
  settings: HelperSettings,
  { lines }: CashierReportData,
  documents: DocumentRecord[],
  kind: 'venda' | 'orçamento',
  returns: DocumentRecord[] = [],
): void {
  const showsTotals = settings.cashier.printSaleTotals !== false
  const active = documents.filter(isActive)
  const cancelled = documents.filter(document => document.status === 'cancelled')
  const gross = sumAmounts(active, document => document.total_gross)
  const returned = total(returns)
  const count = (rows: DocumentRecord[]) => formatQuantity(countPrimaryDocuments(rows))
  const optional = (label: string, value: number) => {
    if (value > 0) slip.money(label, value)
  }
  slip.heading(`Resumo de ${kind}s`)
  // Cancelled documents are added here with the same sum that the next row shows, so the three
  // rows agree: 100 active and 20 cancelled give 120, 20 and 100.
  if (showsTotals) slip.money('Total bruto', gross + total(cancelled))
  slip.money('Cancelamentos', total(cancelled))
  if (showsTotals) slip.money('Subtotal', gross)
  optional(
    'Promoção',
    sumAmounts(active, document => document.total_promotion),
  )
  optional(
    'Desconto',
    sumAmounts(active, document => document.total_discount),
  )
  optional(
    'Acrescimo',
    sumAmounts(active, document => document.total_surcharge),
  )
  if (kind === 'venda' && settings.saleReturn.active) slip.money('Devolucao', returned)
  if (showsTotals) slip.money('Total final', total(active) - returned)
  // Portuguese participles follow the gender of the noun: "vendas canceladas", but "orçamentos
  // cancelados".
  const participle = kind === 'venda' ? 'vendidos' : 'orçados'
  slip
    .row(`Qtde de ${kind}s`, count(active))
    .row(`Qtde de ${kind}s ${isMasculineWord(kind) ? 'cancelados' : 'canceladas'}`, count(cancelled))
    .row(`Qtde de itens ${participle}`, formatQuantity(sumQuantities(active, lines)))
}

function addServices(slip: CashierSlip, { services }: CashierReportData): void {
  if (!services.length) return
  const active = services.filter(isActive)
  slip
    .dashes()
    .heading('Resumo de serviços (sem valor fiscal)')
    .money('Total de serviços', total(active))
    .row('Qtde de comprovantes', active.length)
    .row('Qtde cancelados', services.filter(document => document.status === 'cancelled').length)
}

function addKinds(slip: CashierSlip, { sales, services, payments, lines }: CashierReportData): void {
  // The sales summary leaves out the service receipts; they are joined here so that the split by
  // kind covers both.
  const documents = [...sales, ...services]
  if (!hasServiceSale(documents, lines)) return
  const kinds = splitDocumentTotalsByKind(documents, payments, lines)
  slip
    .dashes()
    .heading('Resumo por tipo')
    .money('Produtos', kinds.products)
    .money('Serviços', kinds.services)
    .money('Total recebido', kinds.total)
}

/**
 * Prints a block for each payment method that had any amount in the shift. Methods counted at the
 * closing (cashierclose is 1) go on to the total in the drawer and, once the shift is closed, to
 * the stated amount and the difference.
 */
function addPaymentMethods(slip: CashierSlip, settings: HelperSettings, data: CashierReportData): void {
  const showsTef = settings.cashier.printTefPaymentMethods !== false
  let totalDifference = 0
  for (const method of data.methods) {
    // The count and the two derived figures are taken out, so that amounts holds only sums of
    // money and the check for movement below cannot be met by a count.
    const { saleCount, current, difference, ...amounts } = data.balanceOf(method)
    const isCounted = Number(method.cashierclose) === 1
    // The opening and the stated amount count too, so a method without sales still gets its block
    // when either is not zero.
    const hasMoved = Object.values(amounts).some(amount => amount !== 0)
    // Hiding the TEF methods does not hide one that is counted at the closing, as its difference
    // enters the total below.
    if (!hasMoved || !(showsTef || !method.tefmodel || isCounted)) continue

    const optional = (label: string, amount: number) => {
      if (amount !== 0) slip.money(label, amount)
    }
    slip.dashes().heading(`Resumo: ${method.name} (${saleCount})`)
    if (Number(method.cashieropen) === 1) slip.money('Abertura', amounts.open)
    slip.money('Vendas', amounts.sale)
    optional('Reforços', amounts.reinforcement)
    optional('Receitas', amounts.income)
    if (amounts.expense || amounts.bleed || amounts.cashRefund) slip.feed()
    optional('Despesas', amounts.expense)
    optional('Sangrias', amounts.bleed)
    optional('Devoluções em dinheiro', amounts.cashRefund)
    if (!isCounted) continue
    slip.feed().money('Total em caixa', current)
    if (!data.isPartial) {
      slip.money('Informado', amounts.close).money('Diferença', difference)
      // Rounded at each step, because binary fractions drift: differences of 0.10, 0.20 and -0.30
      // would leave a tiny remainder, and the check after the loop would print a total of zero.
      totalDifference = roundDecimals(totalDifference + difference, 2)
    }
  }
  // Differences cancel out between methods: 5 too much in one and 5 too little in another leave no
  // row here. In a partial report nothing was added up, so the row is absent as well.
  if (totalDifference !== 0 && settings.cashier.printSaleTotals !== false) {
    slip.dashes().money('Diferença total', totalDifference)
  }
}

const paid = (payments: DocumentPaymentRecord[]) => sumAmounts(payments, payment => payment.total_payment)

function addPaymentDetails(slip: CashierSlip, { payments, methods }: CashierReportData): void {
  // filter makes a new array, so the sort leaves the order of the shared payments alone for the
  // sections that follow.
  const listed = payments
    .filter(payment => payment.paymentmethod_type !== 'cash')
    .sort((a, b) => Number(a.created) - Number(b.created))
  if (!listed.length) return
  // Groups follow the order of the payment methods. A name that is not among them, as when a
  // payment has none, goes to the end, and several such names are sorted by alphabet.
  const order = new Map(methods.map((method, index) => [method.name, index]))
  const groups = [...groupBy(listed, payment => payment.paymentmethod_name || NO_PAYMENT_METHOD)].sort(
    ([a], [b]) => (order.get(a) ?? Number.MAX_VALUE) - (order.get(b) ?? Number.MAX_VALUE) || a.localeCompare(b),
  )
  slip.dashes().heading('Finalizações detalhadas')
  for (const [name, rows] of groups) {
    slip.feed().heading(name)
    for (const row of rows) {
      // A payment that has both numbers shows the NSU only; without either, the time stands alone.
      const proof = row.card_nsu
        ? `  NSU ${row.card_nsu}`
        : row.card_authorization_code
          ? `  Aut. ${row.card_authorization_code}`
          : ''
      slip.money(`${dateLibrary(row.created).format('HH:mm:ss')}${proof}`, row.total_payment)
    }
    slip.money(`Subtotal (${rows.length} fin.)`, paid(rows), true)
  }
  slip.dashes().money(`Total geral (${listed.length} fin.)`, paid(listed), true)
}

const OPERATION_TYPES: Record<string, string> = { default: 'Normal', delivery: 'Delivery' }

function addOperationTypes(slip: CashierSlip, { sales }: CashierReportData): void {
  slip.dashes().heading('Vendas por tipo de operação')
  // A sale without an operation type counts as "default" and is shown as Normal; a type without a
  // name in the table is printed by its key.
  for (const [type, documents] of groupBy(sales.filter(isActive), document => document.operation_type ?? 'default')) {
    slip.money(OPERATION_TYPES[type] ?? type, total(documents))
  }
}

const MOVEMENT_NAMES: Record<string, string> = {
  income: 'Recebimento',
  reinforcement: 'Reforço',
  bleed: 'Sangria',
  expense: 'Pagamento',
  'cash-refund': 'Devolução em dinheiro',
}
const MOVEMENT_TYPES: Record<string, string> = { in: 'Entrada', out: 'Saída' }

function addBudgetsAndMovements(slip: CashierSlip, settings: HelperSettings, data: CashierReportData): void {
  const { cashier, budget } = settings
  const showsBudgets = budget.active === true && !cashier.mergeSaleAndBudget
  const showsMovements = cashier.printMovementDetails !== false
  // Leaves before the dashes are printed, or a line would stand there with nothing under it.
  if (!showsBudgets && !showsMovements) return
  slip.dashes()
  if (showsBudgets) addSummary(slip, settings, data, data.budgets, 'orçamento')
  if (!showsMovements) return
  if (showsBudgets) slip.dashes()

  slip.heading('Detalhes das movimentações')
  if (!data.movements.length) {
    slip.centered('(nenhuma movimentação realizada)')
    return
  }
  // Only an explicit false hides an operation; an unset option prints it. A cash refund has no
  // entry here, so it is printed whenever the section is.
  const hidden: Record<string, boolean> = {
    bleed: cashier.printDetailedBleed === false,
    reinforcement: cashier.printDetailedReinforcement === false,
    expense: cashier.printDetailedExpense === false,
    income: cashier.printDetailedIncome === false,
  }
  for (const [index, movement] of data.movements.entries()) {
    if (hidden[movement.operation]) continue
    const operation = MOVEMENT_NAMES[movement.operation] ?? movement.operation
    slip
      .row('Data e hora', formatInstant(movement.created))
      .row('Operação', `${operation} (${MOVEMENT_TYPES[movement.movetype] ?? movement.movetype})`)
      .row('Forma de pagamento', movement.paymentmethod_name)
      .row('Descrição', movement.description ?? '')
      .money('Valor', movement.amount)
    if (index < data.movements.length - 1) slip.feed()
  }
}

async function addSellers(slip: CashierSlip, { sales, services, payments }: CashierReportData): Promise<void> {
  // Sales without a seller are left out, so the sellers' totals can add up to less than the totals
  // of the shift.
  const sold = [...sales, ...services].filter(document => isActive(document) && document.iduserseller)
  // Grouped by id and not by name, so a seller has one row even if his documents carry different
  // names. The names are looked up side by side, and the order comes from the sort afterwards.
  const sellers = await Promise.all(
    Array.from(
      groupBy(sold, document => String(document.iduserseller)),
      async ([iduser, documents]) => {
        const storedName = documents.findLast(document => document.userseller_name)?.userseller_name
        // Payments are assigned through the documents they belong to; those of inactive documents
        // or of sales without a seller are thereby left out.
        const ids = new Set(documents.map(document => document.iddocument))
        return {
          name: await getSellerDisplayName(storedName, iduser),
          total: total(documents),
          payments: payments.filter(payment => ids.has(payment.iddocument)),
        }
      },
    ),
  )
  sellers.sort((a, b) => b.total - a.total)
  slip.dashes().heading('Total por vendedor')
  for (const seller of sellers) slip.money(seller.name, seller.total)

  slip.dashes().heading('Meio de pagamento por vendedor:')
  for (const [index, seller] of sellers.entries()) {
    if (index) slip.feed()
    slip.text(seller.name, true)
    for (const [name, rows] of groupBy(seller.payments, payment => payment.paymentmethod_name || NO_PAYMENT_METHOD)) {
      slip.money(name, paid(rows))
    }
    // Taken from the documents and not from the payments above it, so it equals the seller's row
    // in the first list.
    slip.money('Total', seller.total, true)
  }
}

/**
 * Amounts are padded at the left to this width so that the quantities before them line up on
 * right-aligned rows: "Total: R$ 50,00" has 15 characters and gets 7 spaces. A longer text is not
 * cut.
 */
const AMOUNT_WIDTH = 22

function addProducts(slip: CashierSlip, { sales, lines }: CashierReportData, limit: number): void {
  if (limit <= 0) return
  // The lines also include those of other documents, such as budgets, which must not count as
  // sold.
  const saleIds = new Set(sales.map(document => document.iddocument))
  // Products are told apart by name, so two with the same name share a row. The ranking goes by
  // money and not by quantity: 2 pieces at 100 come before 50 pieces at 1.
  const products = Array.from(
    groupBy(
      lines.filter(line => saleIds.has(line.iddocument)),
      line => line.product_name,
    ),
    ([name, rows]) => ({
      name,
      quantity: sumAmounts(rows, row => row.quantity, 3),
      total: sumAmounts(rows, row => row.total_item),
    }),
  ).sort((a, b) => b.total - a.total)
  slip.dashes().heading('Produtos mais vendidos')
  for (const product of products.slice(0, limit)) {
    const amount = `Total: ${formatMoney(product.total)}`.padStart(AMOUNT_WIDTH)
    slip.text(product.name).text(`Qtde: ${formatQuantity(product.quantity)}${amount}`, false, 'right')
  }
}
