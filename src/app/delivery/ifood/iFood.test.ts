// @vitest-environment jsdom
import { describe, expect, test, vi } from 'vitest'
import { dialogHide } from '@/core/slices/dialogQueue'
import { MERCHANT_API, openTestMarketplace } from '@/delivery/openTestMarketplace'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { makeLine } from '@/sale/engine/openTestSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { pollRemoteRequest } from '@/sync/remote/pollRemoteRequest'
import { applyVirtualBag } from './applyVirtualBag'
import { checkNewEvents } from './checkNewEvents'
import { updateHelperIFood } from './createIFoodInstance'
import { updateOrderDetail } from './fetchOrderDetail'
import { readIFoodDetail } from './IFoodOrderDetail'
import { searchIFoodOrderByKey } from './importOrderById'
import { resolveStuckIFoodOrders } from './resolveIFoodOrder'

/**
 * Used both to count calls and to script faults, so these must match the addresses the integration
 * calls.
 */
const TOKEN = `${MERCHANT_API}/authentication/v1.0/oauth/token`
const ORDERS = `${MERCHANT_API}/order/v1.0`

describe('authorization', () => {
  test('the code from the page of a user code is traded once, however many calls wait for it', async () => {
    const { dispatch, ifood, portal } = await openTestMarketplace()
    // Obtains a first token, which accounts for one of the two token calls counted below.
    await ifood.apiMerchantStatus()
    const { authorizationCodeVerifier, verificationUrlComplete } = await ifood.apiOauthUserCode()
    // The page shows its code after a colon and a space, so the second part of the split is the
    // code.
    const authorizationCode = (await (await fetch(verificationUrlComplete)).text()).split(': ')[1]
    void dispatch(
      saveSettings({ ifood: { authorizationCode, authorizationCodeVerifier, accessToken: null, refreshToken: null } }),
    )
    // Three calls start together without a token. They must share one trade of the code, because
    // the total may grow only from one to two.
    await Promise.all([ifood.apiMerchantStatus(), ifood.apiEventsPolling(), ifood.apiEventsPolling()])
    expect(await portal.calls(TOKEN)).toHaveLength(2)
    // The validity is in seconds since the epoch. A precision of -2 accepts a difference below 50
    // seconds, which leaves room for the time the test itself takes.
    expect(Number(ifood.settings.accessTokenValidity) - trustedNow().getTime() / 1000).toBeCloseTo(21_300, -2)
  })

  test('a refused renewal is tried once more, then not for half an hour, and is reported once', async () => {
    const { dispatch, ifood, portal } = await openTestMarketplace()
    await ifood.apiMerchantStatus()
    // A validity of 1 lies far in the past, so the next call has to renew with a refresh token
    // that the server refuses.
    await dispatch(saveSettings({ ifood: { refreshToken: 'used-up-token', accessTokenValidity: 1 } }))
    await expect(ifood.apiEventsPolling()).rejects.toThrow('Invalid grant')
    await expect(ifood.apiEventsPolling()).rejects.toThrow('Invalid grant')
    // The different message shows that the third call stopped before asking for a token again.
    await expect(ifood.apiEventsPolling()).rejects.toThrow('Sem autorização válida no iFood.')
    // The authorization code stays in the settings although the authorization is marked as
    // expired.
    expect(ifood.settings).toMatchObject({ authorizationExpired: true, authorizationCode: 'CODE-1234' })
    // Polled because the report is sent in the background. The array must match in length, so a
    // second report would fail the test.
    await expect.poll(() => portal.calls('/logerror')).toMatchObject([{ fields: { technicallevel: 'high' } }])
  })

  test('a request without an answer fails without its token', async () => {
    const { ifood, portal } = await openTestMarketplace()
    await portal.script({ path: `${ORDERS}/events:polling`, drop: true })
    const failure = await ifood.apiEventsPolling().catch(error => error)
    // An error of the HTTP layer could carry the request, with its token, in enumerable
    // properties. None may be left, as such an error can end up in a log.
    expect([failure instanceof Error, Object.keys(failure)]).toEqual([true, []])
  })
})

describe('events', () => {
  test('are applied by their time; those of another store stay', async () => {
    const { ifood, portal, receive } = await openTestMarketplace()
    const { id } = await receive('1003')
    // Sent first but 120 ms later than the next one. Compared as text, ".120Z" sorts before "Z"
    // and CONFIRMED would win, so this holds only when the times are compared as times.
    await portal.orderEvent(id, { fullCode: 'DISPATCHED', createdAt: '2030-01-01T10:00:00.120Z' })
    await portal.orderEvent(id, { fullCode: 'CONFIRMED', createdAt: '2030-01-01T10:00:00Z' })
    // Carries the same order id, so only the merchant id can keep this store from cancelling its
    // order.
    await portal.orderEvent(id, { fullCode: 'CANCELLED', merchantId: 'another' })
    await portal.orderEvent(id, {
      fullCode: 'REQUEST_DRIVER_AVAILABILITY',
      metadata: { available: true, quote: { final: { value: 1250 } } },
    })
    await checkNewEvents(ifood)
    // DISPATCHED is the last by time, and the quote of 1250 is stored as 12.5.
    expect(await db.ifoodorder.get(id)).toMatchObject({ status: 'DISPATCHED', externaldriver_value: 12.5 })
    // The foreign event is still waiting, so it was not acknowledged on behalf of the other store.
    expect(await portal.records('ifoodevent')).toMatchObject([{ merchantId: 'another' }])
  })

  test('that come again leave a cancelled order cancelled', async () => {
    const { ifood, portal, receive } = await openTestMarketplace()
    const { id } = await receive('1003')
    // Each code gets a polling of its own, so sorting by time can't help. DISPATCHED would
    // normally replace the status, and here it must not; the last code is one that goes to the
    // substatus.
    for (const fullCode of ['CANCELLED', 'DISPATCHED', 'CONSUMER_CANCELLATION_ACCEPTED']) {
      await portal.orderEvent(id, { fullCode })
      await checkNewEvents(ifood)
    }
    expect(await db.ifoodorder.get(id)).toMatchObject({ status: 'CANCELLED' })
  })

  test('of an order that can not be read yet stop no other', async () => {
    const { ifood, portal, dialogs } = await openTestMarketplace()
    // The second order has no items and a total of the wrong shape, and must still be readable
    // enough to ask about.
    const [late, other] = [await portal.order('1001'), await portal.order('1003', { items: 'none', total: [] })]
    await portal.orderEvent(late, { fullCode: 'CONFIRMED' })
    await portal.orderEvent(other, {
      fullCode: 'CONSUMER_CANCELLATION_REQUESTED',
      metadata: { CANCEL_REASON: '<img>' },
    })
    // The first order's detail can't be read, and the acknowledgment gets no answer. Both faults
    // are over by the second check.
    await portal.script({ path: `${ORDERS}/orders/${late}`, status: 404 })
    await portal.script({ path: `${ORDERS}/events/acknowledgment`, drop: true })
    await expect(checkNewEvents(ifood)).rejects.toThrow('O iFood não respondeu.')
    // Both dialogs belong to the readable order. They were shown although the check as a whole
    // failed at the acknowledgment.
    expect(dialogs().map(({ title }) => title)).toEqual(['Confirmar o pedido no iFood?', 'Cliente cancelou pedido'])
    expect(dialogs()[1]?.text).toContain('Motivo: &lt;img&gt;')

    // Events that were not acknowledged come again, and this time the first order can be read. Its
    // status is set and no event is left.
    await checkNewEvents(ifood)
    expect(ifood.settings.lastSynchronization).toBeTruthy()
    expect([(await db.ifoodorder.get(late))?.status, await portal.records('ifoodevent')]).toEqual(['CONFIRMED', []])
  })
})

test.each([false, true])('a new order is asked about, or waits on its scene while a sale is open: %s', async isOpen => {
  const { ifood, portal, fill, dialogs } = await openTestMarketplace()
  // One line is enough for a sale to count as open.
  if (isOpen) await fill({ productList: [makeLine()] })
  const told = vi.spyOn(ifood, 'fastMessage')
  const id = await portal.order('1003')
  await checkNewEvents(ifood)
  // Exactly one of the two ways is used: a message during a sale, a question otherwise.
  expect([dialogs().length, told.mock.calls.length]).toEqual(isOpen ? [0, 1] : [1, 0])
  if (isOpen) return
  // The buttons are found by position: 0 refuses the order and 1 confirms it.
  await dialogs()[0]?.buttons[1]?.onClick?.()
  expect((await db.ifoodorder.get(id))?.status).toBe('CONFIRMED')
})

test('iFood cancels an order that nobody answers: one that came during a sale is told and asked about until then', async () => {
  const { ifood, portal, dispatch, fill, dialogs } = await openTestMarketplace()
  await fill({ productList: [makeLine()] })
  const told = vi.spyOn(ifood, 'fastMessage')
  const id = await portal.order('1003')
  // The second check has no new event, yet the operator is told again because the order still
  // waits for an answer.
  await checkNewEvents(ifood)
  await checkNewEvents(ifood)
  expect([dialogs().length, told.mock.calls.length]).toEqual([0, 2])

  // Ends the sale, after which the same order may be asked about.
  await dispatch(resetSaleState())
  // Acts like a click: the question is taken first, then hidden, then its handler runs. Hiding it
  // first would lose the handler, and leaving it open would spoil the counts that follow.
  const press = (button: number) => {
    const [question] = dialogs()
    dispatch(dialogHide())
    return question?.buttons[button]?.onClick?.()
  }
  const passAndCount = async () => {
    await checkNewEvents(ifood)
    return dialogs().length
  }
  // The second check finds the question still open and must not put another one behind it.
  expect([await passAndCount(), await passAndCount()]).toEqual([1, 1])
  // The reason is being chosen, and the operator goes back.
  press(0)
  // While the id for the cancellation is set, the order is not asked about.
  expect(await passAndCount()).toBe(0)
  // Leaving the reason dialog without choosing one makes the order unanswered again.
  dispatch(updateHelperIFood({ orderIdToRequestCancellation: null }))
  expect(await passAndCount()).toBe(1)
  // No answer at all and a 429 both leave it open whether iFood took the order, so the question
  // has to return after each.
  for (const failure of [{ drop: true }, { status: 429 }]) {
    await portal.script({ path: `${ORDERS}/orders/${id}/confirm`, ...failure })
    await expect(press(1)).rejects.toThrow()
    expect(await passAndCount()).toBe(1)
  }
  // Its event is on the way.
  await portal.script({ path: `${ORDERS}/events:polling`, times: 2, status: 204 })
  await press(1)
  // The question stays away although the row still says PLACED, so the status alone can't be what
  // decides whether to ask.
  expect([await passAndCount(), (await db.ifoodorder.get(id))?.status]).toEqual([0, 'PLACED'])
})

test.each([true, false])(
  'an order that another checkout has confirmed stops this one until iFood says so, and no longer; arrived here: %s',
  async arrives => {
    const { ifood, portal, dispatch, dialogs } = await openTestMarketplace()
    const id = await portal.order('1003')
    if (arrives) await checkNewEvents(ifood)
    await portal.orderEvent(id, { fullCode: 'CONFIRMED' })
    // Acknowledging the event outside the check removes it from the queue, as if another checkout
    // had handled it. This one will not hear of the confirmation through polling.
    await ifood.apiEventsAcknowledgment((await portal.records('ifoodevent')).map(event => String(event.id)))
    // In this case the order first becomes known through a pasted key instead of an event.
    if (!arrives) await dispatch(searchIFoodOrderByKey(id))
    // Who only leaves the question has answered nothing.
    dispatch(dialogHide())
    // Hiding the question is no answer, so the next check brings it back.
    await checkNewEvents(ifood)
    const [question] = dialogs()
    expect(question?.title).toBe('Confirmar o pedido no iFood?')
    dispatch(dialogHide())
    // iFood refuses to confirm twice. That refusal is the only sign this checkout gets that the
    // order was taken.
    await expect(question?.buttons[1]?.onClick?.()).rejects.toThrow('Erro ao confirmar')
    await checkNewEvents(ifood)
    // After the refusal the order must not be asked about again, even though this confirmation
    // failed.
    expect(dialogs()).toEqual([])
  },
)

test('an order that the kitchen does not get is confirmed all the same, and its failure told', async () => {
  const { ifood, portal, receive } = await openTestMarketplace({ ifood: { printProductionPlaceOnAccept: true } })
  const { id } = await receive('1003')
  // The angle brackets stand in the Portal's message to show that it is escaped before it appears
  // in a notice.
  await portal.script({ path: '/ifood/order-production-print', status: 422, message: 'Sem <impressora>' })
  const told = vi.spyOn(ifood, 'fastMessage')
  // Must resolve: a kitchen failure is told to the operator and does not turn the confirmation
  // into an error.
  await ifood.apiConfirmOrder(id)
  const text = 'Falha ao enviar o pedido para os locais de produção: Sem &lt;impressora&gt;'
  expect(told).toHaveBeenCalledWith(text, 'danger')
})

test('a confirmation sends the items to the kitchen, unknown ones under the default product', async () => {
  const { ifood, portal, receive } = await openTestMarketplace({ ifood: { printProductionPlaceOnAccept: true } })
  const items = [{ name: 'Bolo', quantity: 2, options: [{ name: 'Calda', quantity: 1 }], observations: 'Sem nozes' }]
  const { id } = await receive('1003', { items })
  // Two confirmations at the same moment, as from a double click. One of them may be refused,
  // hence the catch, and the kitchen must still get the order once.
  await Promise.all([1, 2].map(() => ifood.apiConfirmOrder(id).catch(() => {})))
  expect(await portal.calls('/ifood/order-production-print')).toMatchObject([
    { fields: { displayId: '1003', items: [{ idproduct: 'any', quantity: '2', note: 'Bolo\n+1: Calda\nSem nozes' }] } },
  ])
  // The row remembers that the kitchen has the order.
  expect(await db.ifoodorder.get(id)).toMatchObject({ senttoproduction: true })
})

describe('the virtual bag', () => {
  // Builds one bag entry with its gross value in cents; `more` can override the quantity or mark
  // the entry as unavailable.
  const entry = (cents: unknown, more = {}) => ({ quantity: 1, prices: { grossValue: { value: cents } }, ...more })
  test.each([
    { name: 'two cents off is no change', items: [entry(3002)], applied: true, adjusted: false },
    { name: 'three cents off is', items: [entry(3003)], applied: true, adjusted: true },
    { name: 'nothing available', items: [entry(3000, { unavailable: true })], applied: false, adjusted: false },
    {
      name: 'one entry without quantity',
      items: [entry(1), entry(1, { quantity: 0 })],
      applied: false,
      adjusted: false,
    },
    { name: 'one price that is no number', items: [entry(1), entry('x')], applied: false, adjusted: false },
  ])('$name', ({ items, applied, adjusted }) => {
    // A total of 30 equals 3000 cents. An entry of 3002 is within the tolerance, while 3003 counts
    // as a change by the customer.
    const detail = { total: { orderAmount: 30 } }
    // One unusable entry rejects the whole bag, even beside a good one, so the items are never
    // replaced by half a list.
    expect(applyVirtualBag(detail, { bag: { items } })).toBe(applied)
    expect(readIFoodDetail(detail).customerAdjustedItems).toBe(adjusted)
  })

  test.each(['restaurant', 'grocery'] as const)(
    'of a %s keeps the picked items when a later reading has none',
    async operationType => {
      const { ifood, portal, receive } = await openTestMarketplace({ ifood: { operationType } })
      const { id } = await receive('1004')
      // Takes the bag away after the first reading, so the second has to fall back on the items
      // stored in the row.
      await portal.records('ifoodorder', [{ idifoodorder: id, bag: null }])
      // The picked weight survives: 0.512 kg at 39.9 makes 20.4288, rounded to 20.43, and the
      // total agrees with it.
      expect(await updateOrderDetail(ifood, id)).toMatchObject({
        items: [{ quantity: 0.512, unit: 'Kg', unitPrice: 39.9, totalPrice: 20.43 }],
        total: { orderAmount: 20.43 },
        customerAdjustedItems: true,
      })
    },
  )
})

test('a grocery acts through the Portal alone', async () => {
  const { dispatch, ifood, portal, receive } = await openTestMarketplace({ ifood: { operationType: 'grocery' } })
  const { id } = await receive('1004')
  await ifood.apiConfirmOrder(id)
  // The order has moved on after the first confirmation, so the same action is refused.
  await expect(ifood.apiConfirmOrder(id)).rejects.toThrow('não aceita a ação confirm')
  await dispatch(pollRemoteRequest())
  // No call may have gone through the relay, which shows that confirming and reading both used the
  // Portal's own routes.
  expect([(await db.ifoodorder.get(id))?.status, await portal.calls('/relay/*')]).toEqual(['CONFIRMED', []])
})

test.each(['restaurant', 'grocery'] as const)(
  'a %s concludes only the day-old orders that are known no more',
  async operationType => {
    const { ifood, portal, receive } = await openTestMarketplace({ ifood: { operationType } })
    const hoursAgo = (hours: number) => new Date(trustedNow().getTime() - hours * 3_600_000)
    const open = await receive('1003')
    // Older than a day but still known at iFood, so its age alone must not conclude it.
    await db.ifoodorder.update(open.id, { created: hoursAgo(40) })
    await db.ifoodorder.bulkAdd(
      [50, 30, 10].map(age => ({ idifoodorder: `aged-${age}`, status: 'CONFIRMED', created: hoursAgo(age) })),
    )
    // One request goes without an answer, which must not be taken for an order that is unknown.
    await portal.script({
      path: operationType === 'grocery' ? '/ifood/order-status' : `${ORDERS}/orders/*`,
      drop: true,
    })
    // Repeated visits must not conclude more orders than the one expected below.
    for (let visit = 0; visit < 3; visit += 1) await resolveStuckIFoodOrders(ifood)
    // The match covers the length too: the orders aged 50, 40 and 10 hours keep their status.
    expect(await db.ifoodorder.where({ status: 'CONCLUDED' }).toArray()).toMatchObject([
      { idifoodorder: 'aged-30', locallyconcluded: true },
    ])
  },
)

test('a pasted key imports its order and selects it; an unknown or foreign one is asked for once', async () => {
  const { dispatch, getState, portal, dialogs } = await openTestMarketplace()
  const cancelled = await portal.order('1003')
  await portal.orderEvent(cancelled, { fullCode: 'CANCELLED' })
  const foreign = await portal.order('1003', { merchant: { id: 'another', name: 'Outra' } })
  const unknown = crypto.randomUUID()
  // The unknown key comes twice but may open only one dialog. The keys are pasted in capitals
  // behind another word, so the search has to find and normalize them.
  for (const key of [unknown, unknown, foreign, cancelled])
    await dispatch(searchIFoodOrderByKey(`pedido ${key.toUpperCase()}`))

  expect(dialogs().map(({ title }) => title)).toEqual(['Pedido não encontrado', 'Pedido de outra loja'])
  // The last key decides the scene. Its order was cancelled, so the filter moves to CANCELLED,
  // where the list can show it, and no confirmation was asked.
  expect(getState().SceneIFoodManager).toMatchObject({
    orderListFilterStatus: 'CANCELLED',
    selectedIFoodOrder: { idifoodorder: cancelled },
    ifoodOrderList: [{ idifoodorder: cancelled }],
  })
})
