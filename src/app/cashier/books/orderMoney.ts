/**
 * What was paid for a sale that is put aside, on a comanda still open or on a budget counts in the cashier that finishes the
 * sale, but the money lies in the drawer that took it. And a cancelled sale is paid back from the drawer that is open then.
 * Each cashier keeps both, so that its closing can name the difference.
 */

import type { AppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getKnownOpenCashier, getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { dateLibrary } from '@/helper/Function/dates'
import { getErrorMessage } from '@/helper/Function/errors'
import { groupBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { getCachedPreSale } from '@/order/portal/preSaleCache'
import { namePreSale } from '@/order/rules/getPreSaleWords'
import { dividePayment, getPaymentsOf } from '@/order/rules/preSaleBill'
import { isActive } from '@/payment/records/documentKinds'
import { sumAmounts } from '@/payment/records/sumAmounts'
import type { SavedSale } from '@/sale/state/savedSale'
import type { OrderMoney, OrderMoneyReason } from '@/type/CashierRow'
import type { DocumentPaymentRecord, DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import type { PreSale, SceneSaleState } from '@/type/SceneSale'
import { isOfShift } from './readShiftPayments'

type Money = Pick<OrderMoney, 'idpaymentmethod' | 'amount'>

/** One order's money in one cashier. */
interface KeptOrder {
  name: string
  /** Paid here, and not given back. A document that finishes the order here counts it. */
  taken: (Money & Pick<SalePayment, 'idcashierpayment'>)[]
  /** Paid here, and then counted or given back by another cashier: no document will ever count it here. */
  settledElsewhere?: Money[]
  /** Given back here, and paid in another cashier. */
  paidBack?: Money[]
  /** The document that finished it here, and what another cashier had taken of it. */
  iddocument?: string
  takenElsewhere?: Money[]
}

type State = Pick<AppState, 'HelperSettings'>
type Order = Pick<PreSale, 'idpresale'> & { name: string }
type OpenSale = Pick<SceneSaleState, 'saleKey' | 'saleStartedAt' | 'preSaleListForPayment' | 'preSaleTerm'>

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

/**
 * Each payment with the cashier that took it: the sale, or its presale, may be finished in another one. Those of an older
 * version lack their identity.
 */
export async function nameCashier(state: State, payments: readonly SalePayment[]): Promise<SalePayment[]> {
  const isNamed = ({ idcashiercontrol, from_presale, iddocument }: SalePayment) =>
    Boolean(idcashiercontrol || from_presale || iddocument)
  const cashier = payments.every(isNamed) ? null : await getOpenCashierControl(state)
  return payments.map(payment =>
    isNamed(payment) || !cashier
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

/**
 * Notes what an order has lost since this cashier saved it: another one has counted those payments, or given them back. One
 * that was billed here, and in which something was left, goes on as another order. Never throws: it can be sold all the same.
 */
export async function keepReadOrder(
  state: State,
  { idpresale }: Pick<Order, 'idpresale'>,
  payments: readonly SalePayment[],
): Promise<void> {
  try {
    const cashier = await getOpenCashierControl(state)
    if (!cashier) return
    const key = keyOf(cashier.idcashiercontrol)
    await db.transaction('rw', db.meta, async () => {
      const { [idpresale]: order, ...others } = await readOrders(cashier.idcashiercontrol)
      if (!order) return
      const { iddocument, taken, settledElsewhere = [] } = order
      if (iddocument) {
        await db.meta.put({ key, value: { ...others, [`${idpresale}/${iddocument}`]: order } })
        return
      }
      const held = new Set(payments.map(({ idcashierpayment }) => idcashierpayment))
      const isHeld = ({ idcashierpayment }: Pick<SalePayment, 'idcashierpayment'>) => held.has(idcashierpayment)
      // Payments of an older version have no identity, and can't be told apart.
      if (held.has(undefined) || taken.every(isHeld)) return
      const gone = taken.filter(row => !isHeld(row)).map(({ idpaymentmethod, amount }) => ({ idpaymentmethod, amount }))
      const left = { ...order, taken: taken.filter(isHeld), settledElsewhere: [...settledElsewhere, ...gone] }
      await db.meta.put({ key, value: { ...others, [idpresale]: left } })
    })
  } catch (error) {
    reportCaughtError('medium', 'terminal-cashier', getErrorMessage(error), error)
  }
}

/** An open sale that is no presale, as an order of its own. */
function asOpenOrder({ saleKey = '', saleStartedAt }: SavedSale): Order {
  const time = saleStartedAt ? ` das ${dateLibrary(saleStartedAt).format('HH:mm')}` : ' em aberto'
  return { idpresale: saleKey, name: `Venda${time}` }
}

/** What this cashier has taken for a sale that is still open, beside what its presales hold already. */
async function listOpenPayments(idcashiercontrol: string, { idDocument, paymentList = [] }: SavedSale) {
  const noted = Object.values(await readOrders(idcashiercontrol)).flatMap(({ taken }) => taken)
  const ids = new Set(noted.map(({ idcashierpayment }) => idcashierpayment))
  return paymentList
    .flatMap(dividePayment)
    .filter(payment => !idDocument && !payment.from_presale && payment.idcashiercontrol === idcashiercontrol)
    .filter(({ idcashierpayment }) => !ids.has(idcashierpayment))
    .map(payment => ({ ...asMoney(payment), idcashierpayment: payment.idcashierpayment }))
}

/** Notes, once a cashier is closed, what it had taken for the sale that it leaves open. Never throws: the closing is stored. */
export async function keepLeftSale(idcashiercontrol: string, sale: SavedSale | null): Promise<void> {
  try {
    const taken = sale ? await listOpenPayments(idcashiercontrol, sale) : []
    if (sale && taken.length > 0) await keepOrder(idcashiercontrol, asOpenOrder(sale), [], () => ({ taken }))
  } catch (error) {
    reportCaughtError('medium', 'terminal-cashier', getErrorMessage(error), error)
  }
}

/** Notes in the cashiers that took these payments that another one has counted them, or given them back. */
async function keepSettledElsewhere(order: Order, payments: readonly SalePayment[]): Promise<void> {
  for (const [taker = '', ofTaker] of groupBy(payments, ({ idcashiercontrol }) => idcashiercontrol)) {
    // What another checkout took is noted there.
    if (!(await db.cashiercontrol.get(taker))) continue
    const settled = new Set(ofTaker.map(({ idcashierpayment }) => idcashierpayment))
    await keepOrder(taker, order, ofTaker, ({ taken, settledElsewhere = [] }) => ({
      taken: taken.filter(({ idcashierpayment }) => !settled.has(idcashierpayment)),
      settledElsewhere: [...settledElsewhere, ...ofTaker.map(asMoney)],
    }))
  }
}

/** Forgets payments that went back: after a save without an answer the next reading would miss them in the order. */
async function forgetTaken(idcashiercontrol: string, order: Order, payments: readonly SalePayment[]): Promise<void> {
  const ids = new Set(payments.map(({ idcashierpayment }) => idcashierpayment))
  const isReturned = ({ idcashierpayment }: Pick<SalePayment, 'idcashierpayment'>) => ids.has(idcashierpayment)
  const known = (await readOrders(idcashiercontrol))[order.idpresale]
  if (!known?.taken.some(isReturned)) return
  await keepOrder(idcashiercontrol, order, [], ({ taken }) => ({ taken: taken.filter(row => !isReturned(row)) }))
}

/**
 * Notes what customers got back of a sale that was not finished: the drawer that had taken it still has it, and this one
 * lacks the cash. Never throws: they have the money already.
 */
export async function keepPaidBack(state: State, sale: OpenSale, payments: readonly SalePayment[]): Promise<void> {
  try {
    const named = payments.filter(payment => payment.idcashiercontrol)
    const cashier = named.length > 0 ? await getOpenCashierControl(state) : null
    if (!cashier) return
    const { preSaleListForPayment: bill, preSaleTerm } = sale
    const orders = bill.map(preSale => ({ ...preSale, name: namePreSale(preSale, preSaleTerm) }))
    for (const order of [...orders, asOpenOrder(sale)]) {
      const returned = getPaymentsOf(named, order.idpresale, sale.saleKey)
      await forgetTaken(cashier.idcashiercontrol, order, returned)
      const ofOrder = returned.filter(payment => payment.idcashiercontrol !== cashier.idcashiercontrol)
      await keepSettledElsewhere(order, ofOrder)
      const cash = ofOrder.filter(({ type }) => type === 'cash').map(asMoney)
      if (cash.length === 0) continue
      await keepOrder(cashier.idcashiercontrol, order, [], ({ paidBack = [] }) => ({
        paidBack: [...paidBack, ...cash],
      }))
    }
  } catch (error) {
    reportCaughtError('medium', 'terminal-cashier', getErrorMessage(error), error)
  }
}

/** What became change since the order was saved, as when a dish was sent back: it leaves the drawer that finishes it. */
async function findChange({ idpresale }: Order, payments: readonly SalePayment[]): Promise<Money[]> {
  if (payments.length === 0) return []
  const saved = ((await getCachedPreSale(idpresale))?.paymentList ?? []) as SalePayment[]
  return payments.flatMap(payment => {
    const before = saved.find(
      ({ idcashierpayment }) => idcashierpayment && idcashierpayment === payment.idcashierpayment,
    )
    const amount = before ? roundDecimals(before.value - payment.value, 2) : 0
    return amount > 0 ? [{ ...asMoney(payment), amount }] : []
  })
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
  const stored = paymentList.filter(
    payment => payment.idcashiercontrol && (payment.from_presale || payment.idcashiercontrol !== idcashiercontrol),
  )
  for (const order of orders) {
    const payments = getPaymentsOf(stored, order.idpresale)
    const elsewhere = payments.filter(payment => payment.idcashiercontrol !== idcashiercontrol)
    const takenElsewhere = elsewhere.map(asMoney)
    const isKnown = order.idpresale in (await readOrders(idcashiercontrol))
    if (payments.length > 0 || isKnown) {
      const paidBack = await findChange(order, elsewhere)
      await keepOrder(idcashiercontrol, order, payments, known => ({
        ...{ iddocument, takenElsewhere },
        // After a power cut it is finished once more.
        ...(known.iddocument !== iddocument && { paidBack: [...(known.paidBack ?? []), ...paidBack] }),
      }))
    }
    // Payments that came with a presale were noted when it was saved.
    const left = elsewhere.filter(payment => !payment.from_presale)
    await keepSettledElsewhere(order, left)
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

/** Notes what another cashier had taken for a sale that was still open: the next operator may log in, and finish it. */
export async function keepTakenOver(
  state: State,
  { paymentList, saleKey }: Pick<SceneSaleState, 'paymentList' | 'saleKey'>,
  document: DocumentRecord,
): Promise<void> {
  const named = paymentList.filter(payment => !payment.idpresale && payment.idcashiercontrol)
  const cashier = named.length > 0 && isCounted(state, document) ? await getKnownOpenCashier(state) : null
  const elsewhere = named.filter(payment => payment.idcashiercontrol !== cashier?.idcashiercontrol)
  if (!cashier || elsewhere.length === 0) return
  // The sale that bills a budget finds its money under the budget's own id.
  const order = { ...asOrder(document), ...(document.operation !== 'budget' && { idpresale: saleKey }) }
  const finished = { iddocument: document.iddocument, takenElsewhere: elsewhere.map(asMoney) }
  await keepOrder(cashier.idcashiercontrol, order, [], () => finished)
  await keepSettledElsewhere(order, elsewhere)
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
  if (isUncounted) {
    // The operator before may have begun the budget, and taken a part of its money.
    const isElsewhere = ({ idcashiercontrol: taker }: SalePayment) => Boolean(taker) && taker !== idcashiercontrol
    const elsewhere = paymentList.filter(isElsewhere)
    const taken = paymentList.filter(payment => !isElsewhere(payment)).map(asMoney)
    await keepOrder(idcashiercontrol, asOrder(document), [], () => ({ taken, takenElsewhere: elsewhere.map(asMoney) }))
    await keepSettledElsewhere(asOrder(document), elsewhere)
  }
  const paid = paymentList.filter(payment => billed && payment.iddocument === billed.iddocument).map(asMoney)
  if (!billed) return
  const isOwn = await isOfShift(billed, cashier, isOwnOnly(state))
  const finished = { iddocument: document.iddocument, ...(!isOwn && { takenElsewhere: paid }) }
  if (paid.length > 0) await keepOrder(idcashiercontrol, asOrder(billed), [], () => finished)
  // Also when all of it went back before: what others had taken for the budget was noted with it.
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
    // A budget that counts as a sale counts without it from now on. Of a card only the slip lies in the other drawer.
    if (isOwn ? !isCounted(state, budget) : payment.type === 'cash') {
      await keepOrder(cashier.idcashiercontrol, asOrder(budget), [], ({ taken, paidBack = [] }) =>
        isOwn ? { taken: [...taken, { ...money, amount: -money.amount }] } : { paidBack: [...paidBack, money] },
      )
    }
    if (!isOwn) await keepUncounted(state, [budget], [money])
  } catch (error) {
    reportCaughtError('medium', 'terminal-cashier', getErrorMessage(error), error)
  }
}

/** Notes this money in the cashier that took it for these documents: cancelled, they are missing in its total. */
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
  // While the document still counts, its closing goes on naming what others had taken for it.
  const current = await db.document.get(document.iddocument)
  const finished = current && isActive(current) ? [] : Object.values(await readOrders(taker.idcashiercontrol))
  const takenEarlier = finished
    .filter(order => documents.some(({ iddocument }) => iddocument === order.iddocument))
    .flatMap(({ takenElsewhere = [] }) => takenElsewhere)
  const taken = sumByMethod([...money, ...takenEarlier.map(row => ({ ...row, amount: -row.amount }))])
  if (taken.length === 0) return
  await keepOrder(taker.idcashiercontrol, asOrder(document), [], ({ settledElsewhere = [] }) => ({
    settledElsewhere: [...settledElsewhere, ...taken],
  }))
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
    const paid = payments.filter(payment => !payment.id_customer_order)
    const listMoney = (list: readonly DocumentPaymentRecord[]) =>
      list.map(({ idpaymentmethod, total_payment }) => ({ idpaymentmethod, amount: total_payment }))
    const cash = listMoney(paid.filter(payment => payment.paymentmethod_type === 'cash'))
    const addPaidBack = (order: Order, money: readonly Money[]) =>
      keepOrder(idcashiercontrol, order, [], ({ paidBack = [] }) => ({ paidBack: [...paidBack, ...money] }))

    if (!(await isOfShift(document, cashier, isOwnOnly(state)))) {
      if (cash.length > 0) await addPaidBack(asOrder(document), cash)
      // Also the cards: their slips lie there, and the closing may be corrected and printed again.
      await keepUncounted(state, [document, ...companions], listMoney(paid))
      return
    }
    const ids = documents.map(({ iddocument }) => iddocument)
    const isCash = ({ idpaymentmethod }: Money) => cash.some(payment => payment.idpaymentmethod === idpaymentmethod)
    for (const [idpresale, order] of Object.entries(await readOrders(idcashiercontrol))) {
      // The customer of a budget has his money back, out of the drawer that had taken it.
      if (ids.includes(idpresale)) {
        await keepOrder(idcashiercontrol, { idpresale, name: order.name }, [], () => ({ taken: [] }))
      }
      if (!ids.includes(order.iddocument ?? idpresale)) continue
      await addPaidBack({ idpresale, name: order.name }, (order.takenElsewhere ?? []).filter(isCash))
    }
  } catch (error) {
    reportCaughtError('medium', 'terminal-cashier', getErrorMessage(error), error)
  }
}

/**
 * The amounts that the closing of a cashier has to name, in the order in which they were taken. Before it closes, the sale
 * that it would leave open is asked for its payments.
 */
export async function readOrderMoney(idcashiercontrol: string, openSale?: SavedSale | null): Promise<OrderMoney[]> {
  const orders = Object.values(await readOrders(idcashiercontrol))
  if (openSale) {
    orders.push({ ...asOpenOrder(openSale), taken: await listOpenPayments(idcashiercontrol, openSale) })
  }
  const listed = await Promise.all(
    orders.map(async ({ name, taken, settledElsewhere = [], paidBack = [], iddocument, takenElsewhere = [] }) => {
      const document = iddocument ? await db.document.get(iddocument) : null
      const counted = document && isActive(document) ? takenElsewhere : []
      const list = (money: readonly Money[], reason: OrderMoneyReason) =>
        sumByMethod(money).map(row => ({ ...row, name, reason }))
      const uncounted = [...(iddocument ? [] : taken), ...settledElsewhere]
      return [...list(uncounted, 'taken'), ...list(counted, 'counted'), ...list(paidBack, 'paid-back')]
    }),
  )
  return listed.flat().filter(({ amount }) => amount > 0)
}
