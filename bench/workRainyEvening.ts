import { setTimeout as sleep } from 'node:timers/promises'
import { hasPendingCancelRequest } from '../src/app/delivery/order/customerRequests'
import type { Food99OrderRecord, IFoodOrderRecord } from '../src/app/type/database'
import type { Portal } from '../standins/portal'
import { findControl } from '../test/operator/inPage'
import { waitFor } from '../test/operator/ShellProcess'
import { openTerminal, type Terminal } from '../test/terminal'
import { startClosing, waitForClosing } from './billOnTwoTerminals'
import { findEveningFaults } from './findEveningFaults'
import { Dice } from './monkey/Dice'

const ORDERS = 30
const PATIENCE_MS = 90_000
/** So much the two checkouts do between one shower of orders and the next. */
const TURNS = 3
const CALM_LOOKS = 5

const MERCHANT_API = '/relay/https://merchant-api.ifood.com.br/order/v1.0'
const LOSABLE = [
  `${MERCHANT_API}/events/acknowledgment`,
  `${MERCHANT_API}/orders/*`,
  '/ifood/order-production-print',
  '/food99/order-action',
  '/food99/order-status',
  '/food99/order-document-claim',
  '/food99/order-document',
  '/request/finished',
  '/fiscal/transmit',
]

/** What the operator clicks when an order asks something. */
const ANSWERS: [title: RegExp, ...buttons: string[]][] = [
  [/Confirmar o pedido no iFood/, 'Confirmar pedido'],
  [/Novo pedido da 99Food/, 'Confirmar pedido'],
  [/Cliente cancelou pedido/, 'Negar', 'Aceitar cancelamento'],
  [/Consumidor pediu/, 'Fechar'],
  [/Pedido cancelado com cupom fiscal/, 'Fechar'],
]

const MARKETPLACES = [
  { scene: '/IFoodManager', table: 'ifoodorder' },
  { scene: '/Food99Manager', table: 'food99order' },
] as const

type Row = Record<string, unknown>
type OrderRow = IFoodOrderRecord & Food99OrderRecord
/** What came of it; the closing of the cashiers makes the coupons that are missing. */
type Evening = { orders: number; sales: number; coupons: number; faults: string[] }
/** With the moment at which each customer cancelled, by the order's id. */
type Course = { isOver: boolean; turns: number; cancelledAt: Map<string, number> }
type Checkout = { terminal: Terminal; dice: Dice; sales: number; coupons: number }

/**
 * Thirty orders of both marketplaces reach two checkouts that also sell: messages come twice, late and in the wrong order,
 * answers get lost, customers cancel. Then the cashiers close. Answers what does not agree at the end.
 */
export async function workRainyEvening(seed: number): Promise<Evening> {
  const food99 = { active: true, autoConfirm: false, generateDocumentsOnCloseCashier: true }
  const ifood = {
    active: true,
    authorizationCode: 'CODE-1234',
    authorizationCodeVerifier: 'verifier',
    printProductionPlaceOnAccept: true,
    generateDocumentsOnCloseCashier: true,
  }
  const records = { ifoodcode: [{ idifoodcode: 'CODE-1234', verifier: 'verifier' }] }
  const options = { saleModel: 'SALEMODEL_TRADITIONAL', pace: 20 }
  // iFood hands each event out once: only one checkout of a restaurant listens to it.
  const first = await openTerminal({ ...options, operator: 'sup', records, settings: { food99, ifood } })
  const { portal } = first
  const terminals = [first]
  try {
    terminals.push(await openTerminal({ ...options, portal, settings: { food99, ifood: { active: false } } }))
    const checkouts = terminals.map((terminal, index) => ({
      terminal,
      dice: new Dice(seed * 3 + index),
      sales: 0,
      coupons: 0,
    }))
    const evening: Course = { isOver: false, turns: 0, cancelledAt: new Map() }
    await Promise.all([
      orderAndCancel(portal, new Dice(seed * 3 + 2), evening).finally(() => {
        evening.isOver = true
      }),
      ...checkouts.map(checkout => serve(checkout, evening)),
    ])
    await portal.script()
    for (const { terminal } of checkouts) {
      await startClosing(terminal)
      await waitForClosing(terminal)
      await terminal.synchronize()
    }
    const count = (name: 'sales' | 'coupons') => checkouts[0][name] + checkouts[1][name]
    const sales = count('sales')
    return {
      orders: ORDERS,
      sales,
      coupons: count('coupons'),
      faults: await findEveningFaults(portal, terminals, { sales, cancelledAt: evening.cancelledAt }),
    }
  } finally {
    for (const terminal of terminals.reverse()) await terminal.close()
  }
}

/** The customers, and the marketplaces with all their moods. */
async function orderAndCancel(portal: Portal, dice: Dice, evening: Course): Promise<void> {
  const placed: string[] = []
  while (placed.length < ORDERS) {
    const burst = dice.between(1, 4)
    for (let count = 0; count < burst && placed.length < ORDERS; count += 1) {
      const name = `Cliente ${placed.length + 1}`
      const number = placed.length % 2 ? dice.pick(['4711', '4712']) : dice.pick(['1003', '1005', '1007'])
      placed.push(await portal.order(number, { customer: { name }, receive_address: { name } }))
    }
    await portal.script({ path: dice.pick(LOSABLE), skip: dice.between(0, 3), lose: true })
    for (let turn = 0; turn < TURNS; turn += 1) {
      const { turns } = evening
      await waitFor(() => evening.turns > turns, PATIENCE_MS)
      const orderId = dice.pick(placed)
      if ((await changeOrder(portal, dice, orderId)) === 'CANCELLED') evening.cancelledAt.set(orderId, Date.now())
    }
    console.log(`  ${placed.length} de ${ORDERS} pedidos`)
  }
}

/** Answers what became of the order, where that is new. */
async function changeOrder(portal: Portal, dice: Dice, orderId: string): Promise<string | undefined> {
  const orders = [...(await portal.records('food99order')), ...(await portal.records('ifoodorder'))]
  const order = orders.find(row => row.orderId === orderId)
  const isIFood = order?.confirmation === undefined
  if (isIFood && (order?.status === 'CANCELLED' || dice.chance(0.3))) return repeatEvent(portal, order as Row)
  if (['PLACED', 'CANCELLED'].includes(String(order?.status))) return
  if (isIFood) {
    const fullCode = dice.pick(['PREPARATION_STARTED', 'DISPATCHED', 'CANCELLED', 'CONSUMER_CANCELLATION_REQUESTED'])
    await portal.orderEvent(orderId, { fullCode, metadata: { CANCEL_REASON: 'Demorou' } })
    return fullCode
  }
  const isCancelled = dice.chance(0.5)
  const request = { cancelRequest: { status: 'PENDING', reasons: [] } }
  await portal.orderEvent(orderId, isCancelled ? { status: 'CANCELLED' } : request)
  return isCancelled ? 'CANCELLED' : undefined
}

/** An event from the order's beginning comes late, or again. */
async function repeatEvent(portal: Portal, { orderId, status, detail }: Row): Promise<undefined> {
  const { merchant, createdAt } = detail as Row
  const id = `late-${orderId}`
  const fullCode = status === 'PLACED' ? 'PLACED' : 'CONFIRMED'
  const event = { id, orderId, merchantId: (merchant as Row).id, fullCode, createdAt }
  await portal.records('ifoodevent', [{ idifoodevent: id, ...event }])
}

/** The operator sells, and bills what was ordered. */
async function serve(checkout: Checkout, evening: Course): Promise<void> {
  while (!evening.isOver) {
    if (checkout.dice.chance(0.5)) await sell(checkout)
    else await lookAfterOrder(checkout)
    evening.turns += 1
  }
  await rest(checkout)
}

async function sell(checkout: Checkout): Promise<void> {
  const { terminal } = checkout
  await goTo(checkout, '/Sale')
  await waitFor(async () => {
    await rest(checkout)
    await terminal.scan('7891000000106')
    await sleep(200)
    return (await terminal.state('SceneSale')).productList.length > 0
  }, PATIENCE_MS)
  await terminal.action('FINISH_SALE')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_METHOD')
  await terminal.click('Dinheiro')
  await terminal.reachStatus('STATUS_WAITING_PAYMENT_VALUE')
  await terminal.press('Enter')
  await terminal.reachLines(0)
  checkout.sales += 1
}

/** Answers a customer who wants to cancel, or bills an order. */
async function lookAfterOrder(checkout: Checkout): Promise<void> {
  const { terminal, dice } = checkout
  const { scene, table } = dice.pick(MARKETPLACES)
  const rows = await terminal.rows<OrderRow>(table)
  const open = rows.filter(row => !row.iddocument && !['PLACED', 'NEW', 'CANCELLED'].includes(row.status ?? ''))
  if (!open.length) return
  const row = dice.pick(open)
  const detail = JSON.parse(String(row.detail))
  const { name } = table === 'ifoodorder' ? detail.customer : detail.receive_address
  await goTo(checkout, scene)
  if (!(await click(checkout, `Cliente: ${name}`))) return
  if (table === 'food99order' && hasPendingCancelRequest(row)) {
    await click(checkout, 'Responder cancelamento')
    await click(checkout, dice.pick(['Recusar', 'Aceitar cancelamento']))
  } else if (await click(checkout, 'Gerar cupom fiscal')) {
    if (await click(checkout, 'Confirmar')) checkout.coupons += 1
  }
  await rest(checkout)
}

async function goTo(checkout: Checkout, scene: string): Promise<void> {
  await rest(checkout)
  await checkout.terminal.evaluate(address => window._history?.push(address), scene)
  await rest(checkout)
}

/** Clicks what is there for a moment's patience; answers whether it was. */
async function click(checkout: Checkout, text: string): Promise<boolean> {
  const { terminal } = checkout
  for (let looks = 0; looks < 12; looks += 1) {
    await answerOrder(checkout)
    const point = await terminal.evaluate(findControl, text)
    if (point) {
      await terminal.page.mouse.click(point.x, point.y)
      await sleep(150)
      return true
    }
    await sleep(100)
  }
  return false
}

/** Waits until nothing is asked and nothing is at work. */
async function rest(checkout: Checkout): Promise<void> {
  const { terminal } = checkout
  let calmLooks = 0
  await waitFor(async () => {
    await sleep(80)
    const isAsked = (await answerOrder(checkout)) || (await closeDialog(terminal))
    const isBusy = (await terminal.state('HelperLoading')).show
    calmLooks = isAsked || isBusy ? 0 : calmLooks + 1
    return calmLooks >= CALM_LOOKS
  }, PATIENCE_MS)
}

/** Answers what an order asks; false when none asks anything. */
async function answerOrder({ terminal, dice }: Checkout): Promise<boolean> {
  const title = await readTitle(terminal)
  const [, ...buttons] = ANSWERS.find(([pattern]) => pattern.test(title)) ?? []
  if (!buttons.length) return false
  await terminal.read()
  const point = await terminal.evaluate(findControl, dice.pick(buttons))
  if (point) await terminal.page.mouse.click(point.x, point.y)
  await sleep(100)
  return true
}

/** Closes any other dialog: it says why a coupon was not issued, or was left by a customer who changed his mind. */
async function closeDialog(terminal: Terminal): Promise<boolean> {
  if (!(await readTitle(terminal))) return false
  await terminal.read()
  for (const text of ['Ok', 'Fechar', 'Voltar', 'Cancelar']) {
    const point = await terminal.evaluate(findControl, text)
    if (!point) continue
    await terminal.page.mouse.click(point.x, point.y)
    break
  }
  return true
}

const readTitle = (terminal: Terminal): Promise<string> =>
  terminal.evaluate(() => [...document.querySelectorAll('.modal')].at(-1)?.textContent ?? '')
