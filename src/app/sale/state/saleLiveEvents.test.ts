/*
 * Drives a test sale, or the feed directly, and checks which events come out: one for a change of
 * a line, a second try after a refusal, silence for lines that a restart restored, and the limits
 * of the queue. The feed is one object of its module, so it outlives a single test, and taking
 * from it removes nothing that is still fresh.
 */
import { expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { makeLine, openTestSale } from '@/sale/engine/openTestSale'
import { sendSaleLiveEvents } from '@/sync/sendSaleLiveEvents'
import {
  makeSaleLiveEvent,
  queueSaleLiveEvents,
  removeSaleLiveEvents,
  setSaleLiveEventsEnabled,
  takeSaleLiveEvents,
} from './saleLiveEvents'
import { updateSaleReducer } from './updateSaleReducer'

const settings = { general: { enableLiveSaleEvents: true }, synchronization: { active: true } }
/**
 * Time zero as the present puts the cut-off before every event, so none expires here. Nothing is
 * removed either, which lets a test take the same events again.
 */
const taken = () =>
  takeSaleLiveEvents(100, new Date(0)).map(({ event_type, item, sale_total }) => [
    event_type,
    item?.quantity,
    sale_total,
  ])

test('the Portal hears of each line once: added, changed, cancelled, taken out', async () => {
  const { fill, sale } = await openTestSale({ settings })
  const rice = makeLine({ idproduct: 'rice' })
  const beans = makeLine({ idproduct: 'beans', price: 5 })
  await fill({ productList: [rice] })
  await fill({ productList: [rice, beans] })
  await fill({ productList: [{ ...rice, quantity: 3 }, beans] })
  const removed = { ...beans, cancelled: true, cancelled_by: 'sup' }
  await fill({ productList: [{ ...rice, quantity: 3 }], removedProductList: [removed] })
  await fill({ productList: [{ ...rice, quantity: 3, cancelled: true }] })
  await fill({ customerName: 'Rita' })
  // The totals follow the whole list after each change: 10, 10 + 5, 3 × 10 + 5, 30 without the
  // beans, 0 once the rice is cancelled. The customer's name adds no event.
  expect(taken()).toEqual([
    ['item_added', 1, 10],
    ['item_added', 1, 15],
    ['item_quantity_changed', 3, 35],
    ['item_cancelled', 1, 30],
    ['item_cancelled', 3, 0],
  ])
  const [first, , changed, cancelled] = takeSaleLiveEvents(100, new Date(0))
  expect(first).toMatchObject({ sale_attempt_id: sale().saleAttemptId, iduser: 'ana', created: rice.registered_at })
  expect(changed?.item?.previous_quantity).toBe(1)
  expect(cancelled?.item?.cancellation_user).toBe('sup')
})

test('events that were refused for the moment are sent again', async () => {
  const { fill, portal } = await openTestSale({ settings })
  await fill({ productList: [makeLine()] })
  await portal.script({ path: '/synchronize/saleliveevent', status: 503 })
  // The scripted 503 meets the first call; the second has something to deliver because refused
  // events stay queued.
  expect([await sendSaleLiveEvents(), await sendSaleLiveEvents()]).toEqual(['error', 'sent'])
})

test('lines that a restart brought back are not news; the next one is', async () => {
  const before = await openTestSale({ settings })
  await before.fill({ productList: [makeLine()] })
  const stored = storage.getItem('lastSceneSaleState') ?? ''
  const attempt = storage.getItem('saleAttempt') ?? ''
  // Switching off empties the feed, so what is taken below can't stem from the first store.
  setSaleLiveEventsEnabled(false)

  const { createAppStore } = await import('@/core/store')
  const { createSaleMiddleware } = await import('@/sale/engine/state/saleMiddleware')
  storage.setItem('saleAttempt', attempt)
  const { dispatch, getState } = createAppStore([createSaleMiddleware()])
  dispatch({ type: 'HELPER_SETTINGS', data: before.getState().HelperSettings })
  dispatch(updateSaleReducer(JSON.parse(stored)))
  expect(taken()).toEqual([])
  dispatch(updateSaleReducer({ productList: [...getState().SceneSale.productList, makeLine({ quantity: 2 })] }))
  expect(taken()).toEqual([['item_added', 2, 30]])
})

test('the feed forgets what is old or too much, and everything when it is switched off', () => {
  const attempt = { id: 'a', startedAt: '2026-03-02T12:00:00.000Z' }
  const now = new Date('2026-03-02T13:00:00.000Z')
  const event = (minutesAgo: number) =>
    makeSaleLiveEvent('sale_finished', attempt, {
      created: new Date(now.getTime() - minutesAgo * 60_000),
      documentNumber: '12',
    })
  setSaleLiveEventsEnabled(false)
  queueSaleLiveEvents([event(1)])
  setSaleLiveEventsEnabled(true)
  expect(takeSaleLiveEvents(10, now)).toEqual([])

  // 1002 events go in and the last 1000 stay: the one from eleven minutes ago and the first recent
  // one fall out.
  const recent = Array.from({ length: 1001 }, () => event(9))
  queueSaleLiveEvents([event(11), ...recent])
  expect(takeSaleLiveEvents(5000, now)).toEqual(recent.slice(1))
  // The first of these 999 has already gone and its id is ignored, so 998 leave and two remain.
  removeSaleLiveEvents(recent.slice(0, 999))
  expect(takeSaleLiveEvents(5000, now)).toEqual(recent.slice(999))
  setSaleLiveEventsEnabled(false)
  expect(takeSaleLiveEvents(10, now)).toEqual([])
})
