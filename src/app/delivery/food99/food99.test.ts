// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { openTestMarketplace } from '@/delivery/openTestMarketplace'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { pollRemoteRequest } from '@/sync/remote/pollRemoteRequest'
import { stubShell } from '../../../../standins/shell/stubShell'
import { normalizeFood99Order } from './normalizeFood99Order'
import { resolveFood99Order, resolveStuckFood99Orders } from './resolveFood99Order'

/**
 * One item with amounts in cents; `more` is spread last, so a case can override amount or
 * total_price.
 */
const goods = (total_price: number, more = {}) => ({ order_items: [{ amount: 1, total_price, ...more }] })
/**
 * Delivery is fixed at 700 cents, so a case varies just what the customer pays.
 */
const paying = (paid: number) => ({ price: { delivery_price: 700, customer_need_paying_money: paid } })
/**
 * The two discounts differ on purpose: the expected totals take off the 500 of shop_subside_price,
 * not the 800 of promo_discount.
 */
const discounted = goods(5000, { promotion_detail: { promo_discount: 800, shop_subside_price: 500 } })

test.each([
  {
    name: 'nonsense is an empty order',
    detail: [1],
    order: { items: [], displayId: '', createdAt: null, customer: { name: 'Consumidor 99Food' } },
  },
  {
    name: 'kilograms stay kilograms',
    detail: goods(899, { sales_type: 'weight', weight: '1.5', weight_unit: 'KG' }),
    order: { items: [{ quantity: 1.5, unit: 'Kg' }] },
  },
  {
    name: 'a missing total is counted up',
    detail: { order_items: [{ amount: 3, sku_price: 990 }] },
    order: { items: [{ totalPrice: 29.7 }] },
  },
  {
    name: 'a missing unit price is divided out',
    detail: goods(1000, { amount: 3 }),
    order: { items: [{ unitPrice: 3.33 }] },
  },
  {
    name: 'only a priced sub-item is a line, and the kitchen reads of all',
    detail: goods(900, {
      mdu_id: 7,
      remark: 'Bem passado',
      sub_item_list: [{ name: 'Gelo' }, { name: 'Arroz', amount: 1, total_price: 1000 }],
    }),
    order: {
      items: [
        { options: [{ name: 'Gelo', quantity: 1 }], note: '+1: Gelo\n+1: Arroz\nBem passado' },
        { name: 'Arroz', parentLineId: '7', note: '' },
      ],
    },
  },
  {
    name: 'the store bills its own delivery',
    detail: { ...discounted, ...paying(4900), delivery_type: 2 },
    order: { total: { orderAmount: 52 }, requiresReview: false },
  },
  {
    name: "the fleet's fee is not billed",
    detail: { ...discounted, ...paying(5400), delivery_type: 1 },
    order: { total: { orderAmount: 45, deliveryFeeCharged: 7 }, requiresReview: false },
  },
  { name: 'five cents off will do', detail: { ...goods(5000), ...paying(5705) }, order: { requiresReview: false } },
  {
    name: 'ten cents off must be checked',
    detail: { ...goods(5000), ...paying(5710) },
    order: { requiresReview: true, totalDivergence: -0.1 },
  },
  {
    name: 'without a pickup code the id ends it',
    detail: { order_id: 5764607, change_for: 5000 },
    order: { displayId: '4607', payments: { cashOnDelivery: true } },
  },
  {
    name: 'the row wins',
    detail: { change_for: 5000 },
    row: { cashondelivery: false },
    order: { payments: { cashOnDelivery: false } },
  },
])('$name', ({ detail, row, order }) => {
  // The detail goes in as JSON text, as a row stores it, and `row` is undefined except in the last
  // case. toMatchObject ignores extra fields but compares array lengths, which is how the unpriced
  // "Gelo" is shown not to be a line of its own.
  expect(normalizeFood99Order(JSON.stringify(detail), row)).toMatchObject(order)
})

// Automatic confirmation is on in both cases, so the age of the order is the one thing that
// varies.
test.each([
  { hoursAgo: 1, rings: 1 },
  { hoursAgo: 10, rings: 0 },
])('an order of $hoursAgo hour(s) ago that arrives now is announced $rings time(s)', async ({ hoursAgo, rings }) => {
  const { dispatch, portal, dialogs } = await openTestMarketplace()
  await portal.settings({ food99: { autoConfirm: true } })
  // create_time is in seconds while Date.now() gives milliseconds; ten hours ago is 36000 seconds
  // less.
  await portal.order('4712', { create_time: Math.floor(Date.now() / 1000) - hoursAgo * 3600 })
  await dispatch(pollRemoteRequest())
  // The count of 1 in both cases shows that the old order is still stored and merely not
  // announced.
  expect([await db.food99order.count(), dialogs().length]).toEqual([1, rings])
})

test('an order whose ticket does not come out is told: 99Food has confirmed it, and nobody would cook', async () => {
  const printer = { active: true, model: 'escpos', connection: 'network', address: '127.0.0.1' } as const
  const { dispatch, food99, portal } = await openTestMarketplace({ printer, food99: { autoPrintOrderOnReceive: true } })
  // Only printing fails; other shell channels resolve to undefined.
  stubShell(async channel => {
    if (channel === 'print_raw') throw new Error('Sem papel')
  })
  // The spy must be in place before the poll that receives and prints the order.
  const told = vi.spyOn(food99, 'fastMessage')
  await portal.order('4712')
  await dispatch(pollRemoteRequest())
  const text = expect.stringContaining('<b>4712</b> da 99Food não saiu na impressora')
  // Expects exactly one message, and polls for it because printing may still be running when the
  // dispatch resolves.
  await expect.poll(() => told.mock.calls).toEqual([[text, 'danger', 10_000]])
})

test('an action is mirrored at once; a refused one changes nothing', async () => {
  const { food99, receive } = await openTestMarketplace()
  const { id } = await receive('4712')
  // A freshly received order cannot be marked ready, so the action is rejected.
  await expect(food99.readyOrder(id)).rejects.toThrow('não aceita a ação ready')
  expect((await food99.fetchCancellationReasons(id, 'FOOD99')).map(reason => reason.id)).toEqual(['1010', '1080'])
  // The stored reason joins the last argument, the label, with the free text before it: "Outro
  // motivo: Sem luz". The row is checked without polling the Portal again, so the action itself
  // must have written it.
  await food99.cancelOrder(id, 1080, 'Sem luz', 'Outro motivo')
  expect(await db.food99order.get(id)).toMatchObject({
    status: 'CANCELLED',
    cancellationreason: 'Outro motivo: Sem luz',
  })
})

test("a customer's request rings once, and its acceptance cancels the order", async () => {
  const { dispatch, food99, portal, receive, dialogs } = await openTestMarketplace()
  const { id } = await receive('4712')
  // The second event changes the status while the request stays unanswered. The single dialog
  // expected below shows that this later news does not ring again.
  for (const news of [{ cancelRequest: { status: 'PENDING' } }, { status: 'CONFIRMED' }]) {
    await portal.orderEvent(id, news)
    await dispatch(pollRemoteRequest())
  }
  expect(dialogs()).toMatchObject([{ title: 'Consumidor pediu o cancelamento' }])
  // Accepting must update three fields of the row together; cancelrequest is kept as JSON text,
  // hence the string comparison.
  await food99.answerCancellation(id, true)
  expect(await db.food99order.get(id)).toMatchObject({
    status: 'CANCELLED',
    cancelrequest: '{"status":"ACCEPTED"}',
    cancellationreason: 'Cancelamento solicitado pelo consumidor',
  })
})

test("another terminal's coupon is replaced by its next one; cancelled, it leaves the order to any terminal", async () => {
  const { dispatch, portal, receive, food99 } = await openTestMarketplace()
  const { id } = await receive('4712')
  // Walks through a first coupon, its replacement, a cancellation (null) and a new coupon, polling
  // after each event.
  for (const documentId of ['first', 'second', null, 'third']) {
    // For a null documentId this gives null too, so the cancellation clears the device along with
    // the coupon.
    const documentDevice = documentId && 'other'
    await portal.orderEvent(id, { documentId, documentDevice })
    await dispatch(pollRemoteRequest())
    expect(await db.food99order.get(id)).toMatchObject({ iddocument: documentId, documentdevice: documentDevice })
  }
  // What this terminal has emitted itself stays, whatever the Portal knows of it.
  await db.food99order.update(id, { iddocument: 'own', documentdevice: null })
  // The Portal reports no coupon, just as in the null step of the loop, but here the coupon
  // belongs to this terminal and must survive.
  await portal.orderEvent(id, { documentId: null })
  await resolveFood99Order(food99, { idfood99order: id })
  expect((await db.food99order.get(id))?.iddocument).toBe('own')
})

test('a concluded order stays in progress until it has its document', async () => {
  const { food99, getState, receive } = await openTestMarketplace()
  const [concluded, other] = [await receive('4711'), await receive('4712')]
  // A function, so that each expectation reads the state after the latest refresh rather than an
  // old list.
  const list = () => getState().SceneFood99Manager.food99OrderList
  // Concluded without a document, the order stays listed, after the one still open.
  await food99.updateDbOrder(concluded.id, { status: 'CONCLUDED' })
  await food99.refreshList()
  expect(list().map(row => row.idfood99order)).toEqual([other.id, concluded.id])
  // Giving it a document is the only change, so it alone accounts for the order leaving the list.
  await food99.updateDbOrder(concluded.id, { iddocument: 'coupon' })
  await food99.refreshList()
  expect(list().map(row => row.idfood99order)).toEqual([other.id])
})

test('only an answer that the order is unknown concludes it', async () => {
  const { food99, portal } = await openTestMarketplace()
  // Thirty hours back, measured by the trusted clock, makes the order old enough to count as
  // stuck.
  const created = new Date(trustedNow().getTime() - 30 * 3_600_000)
  const row = {
    idfood99order: 'old',
    status: 'READY',
    detail: '{}',
    locallyconcluded: false,
    created,
    updated: created,
  }
  await db.food99order.add(row)
  // Two simultaneous calls for the same order: the second reports that it made no contact of its
  // own, and that the Portal was not unavailable either.
  const [, repeated] = await Promise.all([resolveFood99Order(food99, row), resolveFood99Order(food99, row)])
  expect(repeated).toMatchObject({ contacted: false, unavailable: false })
  // An empty body says nothing about the order, so the next round must leave it READY.
  await portal.script({ path: '/food99/order-status', body: {} })
  await resolveStuckFood99Orders(food99)
  expect((await db.food99order.get('old'))?.status).toBe('READY')
  // Without a scripted answer the test Portal replies for itself. It was never given this order,
  // and that reply concludes it, with locallyconcluded marking that the conclusion was made here.
  await resolveStuckFood99Orders(food99)
  expect(await db.food99order.get('old')).toMatchObject({ status: 'CONCLUDED', locallyconcluded: true })
})
