/**
 * What was paid for a sale that is put aside, on a comanda still open or on a budget counts in the cashier that finishes the
 * sale, but the money lies in the drawer that took it. And a cancelled sale is paid back from the drawer that is open then.
 * Each cashier keeps both, so that its closing can name the difference.
 */

import type { AppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { getErrorMessage } from '@/helper/Function/errors'
import { groupBy } from '@/helper/Function/lists'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { isActive } from '@/payment/records/documentKinds'
import { sumAmounts } from '@/payment/records/sumAmounts'
import type { OrderMoney, OrderMoneyReason } from '@/type/CashierRow'
import type { DocumentPaymentRecord, DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { PreSale, SceneSaleState } from '@/type/SceneSale'
import { isOfShift } from './readShiftPayments'

type Money = Pick<OrderMoney, 'idpaymentmethod' | 'amount'>

/** One order's money in one cashier. */
interface KeptOrder {
  name: string
  /** Paid here, and not given back. */
  taken: (Money & Pick<SalePayment, 'idcashierpayment'>)[]
  /** Given back here, and paid in another cashier. */
  paidBack?: Money[]
  /** The document that finished it here, and what another cashier had taken of it. */
  iddocument?: string
  takenElsewhere?: Money[]
}

type State = Pick<AppState, 'HelperSettings'>
type Order = Pick<PreSale, 'idpresale'> & { name: string }

const keyOf = (idcashiercontrol: string) => `orderMoney:${idcashiercontrol}`

/** What a cashier keeps of its orders, by their ids. It goes to the Portal with the cashier, and comes back with it. */
export async function readOrders(idcashiercontrol: string): Promise<Record<string, KeptOrder>> {
  return ((await db.meta.get(keyOf(idcashiercontrol)))?.value ?? {}) as Record<string, KeptOrder>
}

export async function restoreOrders(idcashiercontrol: string, orders: Record<string, KeptOrder>): Promise<void> {
  await db.meta.put({ key: keyOf(idcashiercontrol), value: orders })
}

/** Changes what a cashier keeps of an order that holds these payments. */
function keepOrder(
  idcashiercontrol: string,
  { idpresale, name }: Order,
  payments: readonly SalePayment[],
  change: (order: KeptOrder) => Partial<KeptOrder>,
): Promise<void> {
  return db.transaction('rw', db.meta, async () => {
    const orders = await readOrders(idcashiercontrol)
    const order = orders[idpresale] ?? { name, taken: [] }
    const kept = { ...order, name, ...change(order) }
    const moved = new Set(payments.flatMap(({ idcashierpayment }) => idcashierpayment ?? []))
    // These payments may have come from an order that was merged into this one: they are no longer the other order's.
    const others = Object.entries(orders).map(([id, other]) => {
      const taken = other.taken.filter(({ idcashierpayment = '' }) => !moved.has(idcashierpayment))
      return [id, { ...other, taken }]
    })
    await db.meta.put({
      key: keyOf(idcashiercontrol),
      value: { ...Object.fromEntries(others), [idpresale]: kept },
    })
  })
}

const asMoney = ({ idpaymentmethod, value }: SalePayment): Money => ({ idpaymentmethod, amount: value })

function sumByMethod(money: readonly Money[]): Money[] {
  return Array.from(
    groupBy(money, ({ idpaymentmethod }) => idpaymentmethod),
    ([idpaymentmethod, rows]) => ({ idpaymentmethod, amount: sumAmounts(rows, ({ amount }) => amount) }),
  )
}

/** The payments as the order keeps them: each names the cashier that took it. Those of an older version lack their identity. */
export async function nameCashier(state: State, payments: readonly SalePayment[]): Promise<SalePayment[]> {
  const cashier = payments.length > 0 ? await getOpenCashierControl(state) : null
  return payments.map(({ from_presale, of_open_bill: _open, ...payment }) =>
    from_presale || !cashier
      ? payment
      : {
          ...payment,
          idcashiercontrol: cashier.idcashiercontrol,
          idcashierpayment: payment.idcashierpayment ?? crypto.randomUUID(),
        },
  )
}

/** Notes the payments of an order that was stored and stays open. Never throws: the order is stored already. */
export async function keepOrderPayments(state: State, order: Order, payments: readonly SalePayment[]): Promise<void> {
  try {
    const cashier = await getOpenCashierControl(state)
    if (!cashier) return
    const { idcashiercontrol } = cashier
    const own = payments.filter(payment => payment.idcashiercontrol === idcashiercontrol)
    const taken = own.map(payment => ({ ...asMoney(payment), idcashierpayment: payment.idcashierpayment }))
    const isKnown = order.idpresale in (await readOrders(idcashiercontrol))
    if (taken.length > 0 || isKnown) await keepOrder(idcashiercontrol, order, own, () => ({ taken }))
  } catch (error) {
    reportCaughtError('medium', 'terminal-cashier', getErrorMessage(error), error)
  }
}

/** Notes cash that a customer had paid on this order and got back. Never throws: he has the money already. */
export async function keepCashPaidBack(state: State, order: Order, payment: SalePayment): Promise<void> {
  try {
    const cashier = payment.type === 'cash' && payment.idcashiercontrol ? await getOpenCashierControl(state) : null
    if (!cashier || cashier.idcashiercontrol === payment.idcashiercontrol) return
    await keepOrder(cashier.idcashiercontrol, order, [], ({ paidBack = [] }) => ({
      paidBack: [...paidBack, asMoney(payment)],
    }))
  } catch (error) {
    reportCaughtError('medium', 'terminal-cashier', getErrorMessage(error), error)
  }
}

/** Notes that a document has finished these orders: their payments count in this cashier, whichever one took them. */
export async function keepFinishedOrders(
  state: State,
  { paymentList }: Pick<SceneSaleState, 'paymentList'>,
  orders: readonly Order[],
  iddocument: string,
): Promise<void> {
  const cashier = orders.length > 0 ? await getOpenCashierControl(state) : null
  if (!cashier) return
  const { idcashiercontrol } = cashier
  const stored = paymentList.filter(payment => payment.from_presale && payment.idcashiercontrol)
  for (const order of orders) {
    const payments = stored.filter(({ idpresale }) => idpresale === order.idpresale)
    const elsewhere = payments.filter(payment => payment.idcashiercontrol !== idcashiercontrol)
    const takenElsewhere = elsewhere.map(asMoney)
    const isKnown = order.idpresale in (await readOrders(idcashiercontrol))
    if (payments.length > 0 || isKnown) {
      await keepOrder(idcashiercontrol, order, payments, () => ({ iddocument, takenElsewhere }))
    }
  }
}

const isOwnOnly = ({ HelperSettings }: State) => HelperSettings.cashier?.enableOperatorChange === true

/** Budgets are in no total, unless the store counts them as sales. */
const isCounted = ({ HelperSettings }: State, { operation }: DocumentRecord) =>
  operation !== 'budget' || HelperSettings.cashier?.mergeSaleAndBudget === true

/** A stored document as an order of its own. A sale that was put aside has a number, too. */
function asOrder({ iddocument: idpresale, operation, model, document_number }: DocumentRecord): Order {
  const kind = operation === 'budget' ? 'Orçamento' : model === '65' ? 'NFC-e' : 'Venda'
  return { idpresale, name: `${kind} ${document_number ?? ''}`.trim() }
}

/**
 * Notes what another cashier had taken for a sale that was still open: after a power cut the next operator may log in, and
 * finish it.
 */
export async function keepTakenOver(
  state: State,
  { paymentList }: Pick<SceneSaleState, 'paymentList'>,
  document: DocumentRecord,
): Promise<void> {
  const named = paymentList.filter(payment => !payment.idpresale && payment.idcashiercontrol)
  const cashier = named.length > 0 && isCounted(state, document) ? await getOpenCashierControl(state) : null
  const elsewhere = named.filter(payment => payment.idcashiercontrol !== cashier?.idcashiercontrol)
  if (!cashier || elsewhere.length === 0) return
  const order = asOrder(document)
  const finished = { iddocument: document.iddocument, takenElsewhere: elsewhere.map(asMoney) }
  await keepOrder(cashier.idcashiercontrol, order, [], () => finished)
  for (const [taker = '', payments] of groupBy(elsewhere, ({ idcashiercontrol }) => idcashiercontrol)) {
    await keepOrder(taker, order, [], () => ({ taken: payments.map(asMoney) }))
  }
}

/** Notes what a new budget was paid with, and what another cashier had taken for the budget that a sale has billed. */
export async function keepBudgetMoney(
  state: State,
  { paymentList, budgetOringinId }: Pick<SceneSaleState, 'paymentList' | 'budgetOringinId'>,
  document: DocumentRecord,
): Promise<void> {
  const billed = budgetOringinId ? await db.document.get(budgetOringinId) : undefined
  const isUncounted = paymentList.length > 0 && !isCounted(state, document)
  const cashier = billed || isUncounted ? await getOpenCashierControl(state) : null
  if (!cashier) return
  const { idcashiercontrol } = cashier
  if (isUncounted) await keepOrder(idcashiercontrol, asOrder(document), [], () => ({ taken: paymentList.map(asMoney) }))
  const paid = paymentList.filter(payment => billed && payment.iddocument === billed.iddocument).map(asMoney)
  if (!billed || paid.length === 0) return
  const isOwn = await isOfShift(billed, cashier, isOwnOnly(state))
  const finished = { iddocument: document.iddocument, takenElsewhere: isOwn ? [] : paid }
  await keepOrder(idcashiercontrol, asOrder(billed), [], () => finished)
  if (!isOwn) await keepUncounted(state, [billed], paid)
}

/** Notes that a customer got a payment of his budget back while it was billed. Never throws: he has the money already. */
export async function keepBudgetPaidBack(state: State, payment: SalePayment): Promise<void> {
  try {
    const budget = payment.iddocument ? await db.document.get(payment.iddocument) : undefined
    const cashier = budget ? await getOpenCashierControl(state) : null
    if (!budget || !cashier) return
    const money = asMoney(payment)
    const isOwn = await isOfShift(budget, cashier, isOwnOnly(state))
    if (!isOwn && payment.type !== 'cash') return
    await keepOrder(cashier.idcashiercontrol, asOrder(budget), [], ({ taken, paidBack = [] }) =>
      isOwn ? { taken: [...taken, { ...money, amount: -money.amount }] } : { paidBack: [...paidBack, money] },
    )
  } catch (error) {
    reportCaughtError('medium', 'terminal-cashier', getErrorMessage(error), error)
  }
}

/** The cashier that took this money for a sale had it in its total, which now lacks it. */
async function keepUncounted(
  state: State,
  documents: readonly [DocumentRecord, ...DocumentRecord[]],
  money: readonly Money[],
): Promise<void> {
  const [document] = documents
  const cashiers = isCounted(state, document) ? await db.cashiercontrol.toArray() : []
  const isTaker = await Promise.all(cashiers.map(cashier => isOfShift(document, cashier, isOwnOnly(state))))
  const taker = cashiers[isTaker.indexOf(true)]
  if (!taker) return
  const takenEarlier = Object.values(await readOrders(taker.idcashiercontrol))
    .filter(order => documents.some(({ iddocument }) => iddocument === order.iddocument))
    .flatMap(({ takenElsewhere = [] }) => takenElsewhere)
    .filter(({ idpaymentmethod }) => money.some(row => row.idpaymentmethod === idpaymentmethod))
  const taken = sumByMethod([...money, ...takenEarlier.map(row => ({ ...row, amount: -row.amount }))])
  await keepOrder(taker.idcashiercontrol, asOrder(document), [], () => ({ taken }))
}

/**
 * Notes the cash of a cancelled sale that its customer gets out of this drawer, and that another one had taken: all of it
 * for a sale of another cashier, else what was paid before on its orders. Never throws: the sale is cancelled already.
 */
export async function keepCancelledSale(
  state: State,
  documents: readonly DocumentRecord[],
  payments: readonly DocumentPaymentRecord[],
): Promise<void> {
  try {
    const [document, ...companions] = documents
    const cashier = document && payments.length > 0 ? await getOpenCashierControl(state) : null
    if (!document || !cashier) return
    const { idcashiercontrol } = cashier
    const cash = payments
      .filter(payment => payment.paymentmethod_type === 'cash' && !payment.id_customer_order)
      .map(({ idpaymentmethod, total_payment }) => ({ idpaymentmethod, amount: total_payment }))
    const addPaidBack = (order: Order, money: readonly Money[]) =>
      keepOrder(idcashiercontrol, order, [], ({ paidBack = [] }) => ({ paidBack: [...paidBack, ...money] }))

    if (!(await isOfShift(document, cashier, isOwnOnly(state)))) {
      if (cash.length === 0) return
      await addPaidBack(asOrder(document), cash)
      await keepUncounted(state, [document, ...companions], cash)
      return
    }
    const ids = documents.map(({ iddocument }) => iddocument)
    const isCash = ({ idpaymentmethod }: Money) => cash.some(payment => payment.idpaymentmethod === idpaymentmethod)
    for (const [idpresale, order] of Object.entries(await readOrders(idcashiercontrol))) {
      // The customer of a budget has his money back, out of the drawer that had taken it.
      if (ids.includes(idpresale)) {
        await keepOrder(idcashiercontrol, { idpresale, name: order.name }, [], () => ({ taken: [] }))
      }
      if (!order.iddocument || !ids.includes(order.iddocument)) continue
      await addPaidBack({ idpresale, name: order.name }, (order.takenElsewhere ?? []).filter(isCash))
    }
  } catch (error) {
    reportCaughtError('medium', 'terminal-cashier', getErrorMessage(error), error)
  }
}

/** The amounts that the closing of a cashier has to name, in the order in which they were taken. */
export async function readOrderMoney(idcashiercontrol: string): Promise<OrderMoney[]> {
  const orders = Object.values(await readOrders(idcashiercontrol))
  const listed = await Promise.all(
    orders.map(async ({ name, taken, paidBack = [], iddocument, takenElsewhere = [] }) => {
      const document = iddocument ? await db.document.get(iddocument) : null
      const counted = document && isActive(document) ? takenElsewhere : []
      const list = (money: readonly Money[], reason: OrderMoneyReason) =>
        sumByMethod(money).map(row => ({ ...row, name, reason }))
      return [...list(iddocument ? [] : taken, 'taken'), ...list(counted, 'counted'), ...list(paidBack, 'paid-back')]
    }),
  )
  return listed.flat().filter(({ amount }) => amount > 0)
}
