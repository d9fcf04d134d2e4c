// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { appHistory } from '@/core/history'
import { storage } from '@/core/storage'
import { askFood99Questions } from '@/delivery/food99/askFood99Questions'
import { askIFoodQuestions } from '@/delivery/ifood/askIFoodQuestions'
import { checkNewEvents } from '@/delivery/ifood/checkNewEvents'
import { updateHelperIFood } from '@/delivery/ifood/createIFoodInstance'
import { MERCHANT_API, openTestMarketplace } from '@/delivery/openTestMarketplace'
import { db } from '@/helper/Database/database'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { pollRemoteRequest } from '@/sync/remote/pollRemoteRequest'
import type { SettingsPatch } from '@/type/HelperSettings'
import { SALEMODEL_SELFCHECKOUT } from '@/type/sale'

const IFOOD = 'Confirmar o pedido no iFood?'
const FOOD99 = 'Novo pedido da 99Food: 4711'

/**
 * Opens a test marketplace with automatic confirmation off for 99Food, so that its orders lead to
 * a question. In these tests 4711 is the 99Food order and 1001 and 1003 are iFood orders.
 */
async function openWithOrders(general: SettingsPatch['general'] = {}) {
  const market = await openTestMarketplace({ general, food99: { active: true, autoConfirm: false } })
  const { dispatch, ifood, food99, dialogs, portal } = market
  // One poll covers both ways in: iFood's events and the requests waiting at the Portal.
  const poll = () => Promise.all([checkNewEvents(ifood), dispatch(pollRemoteRequest())])
  return {
    ...market,
    poll,
    titles: () => dialogs().map(({ title }) => title),
    // Places all the orders before a single poll, so they arrive together.
    async order(...numbers: string[]) {
      for (const number of numbers) await portal.order(number)
      await poll()
    },
    ask: () => Promise.all([askIFoodQuestions(ifood), askFood99Questions(food99)]),
  }
}

test('orders that come during a sale are asked about after it', async () => {
  const { dispatch, fill, order, ask, titles } = await openWithOrders()
  // An open sale must hold the questions back, though the orders themselves come in.
  await fill({ saleInitialized: true })
  await order('1001', '4711')
  expect(titles()).toEqual([])
  await dispatch(resetSaleState())
  await ask()
  // The second call shows that a question already open isn't queued twice.
  await ask()
  // Both marketplaces are asked in parallel, so the titles are sorted to make the comparison
  // independent of who came first.
  expect(titles().sort()).toEqual([IFOOD, FOOD99])
})

// Each case's lock takes the operator away from the till in its own way and returns the function
// that undoes it.
test.each<{ name: string; general?: SettingsPatch['general']; lock: () => () => void }>([
  {
    name: 'after a logout',
    lock() {
      const operator = storage.getItem('loggedUser') ?? ''
      storage.removeItem('loggedUser')
      return () => storage.setItem('loggedUser', operator)
    },
  },
  {
    name: 'after a restart, which logs nobody out',
    lock() {
      appHistory.push('/Login')
      return () => appHistory.push('/Home')
    },
  },
  {
    name: 'where guests pay alone',
    general: { saleModel: SALEMODEL_SELFCHECKOUT },
    lock() {
      appHistory.push('/Sale')
      return () => appHistory.push('/Home')
    },
  },
])('nobody reads or answers them at a till without an operator, $name', async ({ general, lock }) => {
  const { order, ask, titles } = await openWithOrders(general)
  const unlock = lock()
  await order('1001', '4711')
  expect(titles()).toEqual([])
  unlock()
  await ask()
  expect(titles()).toHaveLength(2)
  // Locked again with two questions open: the next round has to take them off the screen, not just
  // refrain from adding more.
  lock()
  await ask()
  expect(titles()).toEqual([])
})

test("a customer's cancellation is asked about until the answer has reached iFood", async () => {
  const { portal, receive, poll, titles, dialogs, dispatch } = await openWithOrders()
  const { id } = await receive('1003')
  // With an id of its own, the stand-in sends it again at each poll.
  const request = { id: 'request', fullCode: 'CONSUMER_CANCELLATION_REQUESTED', metadata: { CANCEL_REASON: 'Demora' } }
  await portal.orderEvent(id, request)
  // Makes the denial fail with a 503, so the first answer is lost on its way to iFood.
  await portal.script({ path: `${MERCHANT_API}/order/v1.0/orders/${id}/denyCancellation`, status: 503 })
  await poll()
  for (const answers of ['lost', 'arrives']) {
    // The round's name is part of the comparison, so a failure tells which of the two rounds
    // broke.
    expect([answers, ...titles()]).toEqual([answers, 'Cliente cancelou pedido'])
    // The handler is taken before the shift, since afterwards the first dialog is no longer this
    // one.
    const deny = dialogs()[0]?.buttons[0]?.onClick
    dispatch({ type: 'HELPER_DIALOG_SHIFT' })
    // The lost answer may reject; that is expected here, and what counts is whether the question
    // returns after the poll.
    await Promise.resolve(deny?.()).catch(() => {})
    await poll()
  }
  expect(titles()).toEqual([])
  expect((await db.ifoodorder.get(id))?.cancelrequest).toContain('DENIED')
})

test('whoever ordered days ahead is heard on the day for which he ordered', async () => {
  const { portal, receive, poll, titles } = await openWithOrders()
  // Fractions of a day work too: 0.1 gives 2.4 hours from now.
  const daysFromNow = (days: number) => new Date(Date.now() + days * 24 * 3_600_000)
  const schedule = { deliveryDateTimeEnd: daysFromNow(0.1).toISOString() }
  const { id } = await receive('1003', { orderTiming: 'SCHEDULED', schedule })
  // Moves the creation two days back while delivery is due in 2.4 hours, so a check that went by
  // the order's age alone would miss the request.
  await db.ifoodorder.update(id, { created: daysFromNow(-2), status: 'CONFIRMED' })
  await portal.orderEvent(id, {
    fullCode: 'CONSUMER_CANCELLATION_REQUESTED',
    metadata: { CANCEL_REASON: 'Choveu' },
  })
  await poll()
  expect(titles()).toEqual(['Cliente cancelou pedido'])
})

test('who closes a question is left alone for a while, and asked again before the order is lost', async () => {
  const { order, ask, titles, dialogs, dispatch } = await openWithOrders()
  await order('1001', '4711')
  // Only setTimeout is faked, so the clock and the other timers keep running as usual.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  try {
    // Closes the questions one by one with their first button until the queue is empty.
    while (dialogs().length) {
      const back = dialogs()[0]?.buttons[0]?.onClick
      dispatch({ type: 'HELPER_DIALOG_SHIFT' })
      await back?.()
    }
    // After one minute it is still quiet; the second minute, 120 seconds in all, brings the
    // question back.
    vi.advanceTimersByTime(60_000)
    await ask()
    expect(titles()).toEqual([])
    vi.advanceTimersByTime(60_000)
    await ask()
    expect(titles()).toEqual([FOOD99]) // the reasons for a cancellation still stand open
    // Clearing the order whose cancellation was being requested lets the iFood question return as
    // well.
    dispatch(updateHelperIFood({ orderIdToRequestCancellation: null }))
    await ask()
    expect(titles().sort()).toEqual([IFOOD, FOOD99])
  } finally {
    // Restored even when an expectation fails, so the tests that follow don't inherit the fake
    // timers.
    vi.useRealTimers()
  }
})

test('a customer who wants his money back is told of once', async () => {
  const { receive, ask, titles, dialogs, dispatch } = await openWithOrders()
  const { id } = await receive('4711')
  // The order is already concluded, so the pending refund is the one thing left to tell.
  await db.food99order.update(id, { status: 'CONCLUDED', refundrequest: '{"status":"PENDING"}' })
  await ask()
  expect(titles()).toEqual(['Consumidor pediu reembolso'])
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  try {
    const close = dialogs()[0]?.buttons[0]?.onClick
    dispatch({ type: 'HELPER_DIALOG_SHIFT' })
    await close?.()
    // A full hour passes, far beyond the two minutes after which a closed order question returns,
    // and this one must stay away.
    vi.advanceTimersByTime(60 * 60_000)
    await ask()
    expect(titles()).toEqual([])
  } finally {
    vi.useRealTimers()
  }
})

test('an order that is cancelled takes its question with it', async () => {
  const { portal, order, poll, titles } = await openWithOrders()
  await order('1003')
  expect(titles()).toEqual([IFOOD])
  const [row] = await db.ifoodorder.toArray()
  // The cancellation comes as an event, and the poll that reads it must also withdraw the open
  // question.
  await portal.orderEvent(row?.idifoodorder ?? '', { fullCode: 'CANCELLED' })
  await poll()
  expect(titles()).toEqual([])
})

test('an order whose cancellation was never told is not asked about again once iFood refused it', async () => {
  const { portal, order, poll, titles, dialogs, dispatch } = await openWithOrders()
  await order('1003')
  const [row] = await db.ifoodorder.toArray()
  // Sets the status through the records and sends no event, so the question is still open when the
  // operator answers it.
  await portal.records('ifoodorder', [{ idifoodorder: row?.idifoodorder, status: 'CANCELLED' }])
  // The second button confirms the order; the first one, used in the tests above, is the way back.
  const confirm = dialogs()[0]?.buttons[1]?.onClick
  dispatch({ type: 'HELPER_DIALOG_SHIFT' })
  // The refusal must reach the caller as an error, and the next poll must then find nothing to
  // ask.
  await expect(confirm?.()).rejects.toThrow('Erro ao confirmar o pedido do iFood.')
  await poll()
  expect(titles()).toEqual([])
})
