/**
 * What was paid for a sale that is put aside, or on a comanda still open, counts in the cashier that finishes the sale, but
 * the money lies in the drawer that took it. Each cashier keeps both, so that its closing can name the difference.
 */

import type { AppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { getErrorMessage } from '@/helper/Function/errors'
import { groupBy } from '@/helper/Function/lists'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { isActive } from '@/payment/records/documentKinds'
import { sumAmounts } from '@/payment/records/sumAmounts'
import type { OrderMoney } from '@/type/CashierRow'
import type { SalePayment } from '@/type/SalePayment'
import type { PreSale, SceneSaleState } from '@/type/SceneSale'

type MethodAmount = Pick<OrderMoney, 'idpaymentmethod' | 'amount'>

/** One order's money in one cashier. */
interface KeptOrder {
  name: string
  /** Paid here, and not given back. */
  taken: MethodAmount[]
  /** The document that finished it here, and what another cashier had taken of it. */
  iddocument?: string
  takenElsewhere?: MethodAmount[]
}

type State = Pick<AppState, 'HelperSettings'>
type Order = Pick<PreSale, 'idpresale'> & { name: string }

const keyOf = (idcashiercontrol: string) => `orderMoney:${idcashiercontrol}`

async function readOrders(idcashiercontrol: string): Promise<Record<string, KeptOrder>> {
  return ((await db.meta.get(keyOf(idcashiercontrol)))?.value ?? {}) as Record<string, KeptOrder>
}

function keepOrder(idcashiercontrol: string, { idpresale, name }: Order, change: Partial<KeptOrder>): Promise<void> {
  return db.transaction('rw', db.meta, async () => {
    const orders = await readOrders(idcashiercontrol)
    const order: KeptOrder = { ...(orders[idpresale] ?? { taken: [] }), name, ...change }
    await db.meta.put({ key: keyOf(idcashiercontrol), value: { ...orders, [idpresale]: order } })
  })
}

function sumByMethod(payments: readonly SalePayment[]): MethodAmount[] {
  return Array.from(
    groupBy(payments, payment => payment.idpaymentmethod),
    ([idpaymentmethod, rows]) => ({ idpaymentmethod, amount: sumAmounts(rows, payment => payment.value) }),
  )
}

/** The payments as the order keeps them: each names the cashier that took it. */
export async function nameCashier(state: State, payments: readonly SalePayment[]): Promise<SalePayment[]> {
  const cashier = payments.length > 0 ? await getOpenCashierControl(state) : null
  return payments.map(({ from_presale, ...payment }) =>
    from_presale || !cashier ? payment : { ...payment, idcashiercontrol: cashier.idcashiercontrol },
  )
}

/** The order is stored with these payments, and stays open. Never throws: it is stored. */
export async function keepOrderPayments(state: State, order: Order, payments: readonly SalePayment[]): Promise<void> {
  try {
    const cashier = await getOpenCashierControl(state)
    if (!cashier) return
    const { idcashiercontrol } = cashier
    const taken = sumByMethod(payments.filter(payment => payment.idcashiercontrol === idcashiercontrol))
    const isKnown = order.idpresale in (await readOrders(idcashiercontrol))
    if (taken.length > 0 || isKnown) await keepOrder(idcashiercontrol, order, { taken })
  } catch (error) {
    reportCaughtError('medium', 'terminal-cashier', getErrorMessage(error), error)
  }
}

/** A document has finished these orders: their payments count in this cashier, whoever took them. */
export async function keepFinishedOrders(
  state: State,
  { paymentList }: Pick<SceneSaleState, 'paymentList'>,
  orders: readonly Order[],
  iddocument: string,
): Promise<void> {
  const cashier = await getOpenCashierControl(state)
  if (!cashier) return
  const { idcashiercontrol } = cashier
  const elsewhere = paymentList.filter(
    payment => payment.from_presale && payment.idcashiercontrol && payment.idcashiercontrol !== idcashiercontrol,
  )
  const known = await readOrders(idcashiercontrol)
  for (const order of orders) {
    const takenElsewhere = sumByMethod(elsewhere.filter(({ idpresale }) => idpresale === order.idpresale))
    const isWorthKeeping = takenElsewhere.length > 0 || order.idpresale in known
    if (isWorthKeeping) await keepOrder(idcashiercontrol, order, { iddocument, takenElsewhere })
  }
}

/** What the closing of a cashier has to name, in the order in which it was taken. */
export async function readOrderMoney(idcashiercontrol: string): Promise<OrderMoney[]> {
  const orders = Object.values(await readOrders(idcashiercontrol))
  const listed = await Promise.all(
    orders.map(async ({ name, taken, iddocument, takenElsewhere = [] }) => {
      if (!iddocument) return taken.map(row => ({ ...row, name, isInDrawer: true }))
      const document = await db.document.get(iddocument)
      return document && isActive(document) ? takenElsewhere.map(row => ({ ...row, name, isInDrawer: false })) : []
    }),
  )
  return listed.flat().filter(({ amount }) => amount > 0)
}
