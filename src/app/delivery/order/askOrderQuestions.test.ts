// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { openNextNotice } from '@/core/dialog/useNotices'
import { HelperNotices } from '@/core/slices/HelperNotices'
import { askFood99Questions } from '@/delivery/food99/askFood99Questions'
import { askIFoodQuestions } from '@/delivery/ifood/askIFoodQuestions'
import { checkNewEvents } from '@/delivery/ifood/checkNewEvents'
import { MERCHANT_API, openTestMarketplace } from '@/delivery/openTestMarketplace'
import { db } from '@/helper/Database/database'
import { pollRemoteRequest } from '@/sync/remote/pollRemoteRequest'

const IFOOD = 'Confirmar o pedido no iFood?'
const FOOD99 = 'Novo pedido da 99Food: 4711'
const CANCELLATION = 'Cliente cancelou pedido'

/**
 * Both marketplaces run on one test setup, with automatic confirmation off for 99Food, so that a
 * new order there is left to the operator. The returned helpers drive the polls and play the
 * operator.
 */
async function openWithOrders() {
  const market = await openTestMarketplace({ food99: { active: true, autoConfirm: false } })
  const { dispatch, ifood, food99, getState, dialogs, portal } = market
  const poll = () => Promise.all([checkNewEvents(ifood), dispatch(pollRemoteRequest())])
  return {
    ...market,
    poll,
    waiting: () => dialogs().map(({ title }) => title),
    async order(...numbers: string[]) {
      // Orders are placed one after the other, and a single poll then fetches them all.
      for (const number of numbers) await portal.order(number)
      await poll()
    },
    /** The next question opens, and gets this answer. */
    async answer(text: string) {
      await dispatch(openNextNotice())
      // With no open dialog or no button of that text, nothing is clicked and no error is raised;
      // only the next check of the waiting titles would show it.
      const button = getState().HelperDialog.dialogs[0]?.buttons.find(button => button.text.trim() === text)
      // The dialog is shifted out before its handler runs, so a dialog that the handler opens is
      // not the one removed.
      dispatch({ type: 'HELPER_DIALOG_SHIFT' })
      // A rejection is swallowed, so that a test can go on to see what is asked after a failed
      // answer.
      await Promise.resolve(button?.onClick?.()).catch(() => {})
    },
    ask: () => Promise.all([askIFoodQuestions(ifood), askFood99Questions(food99)]),
    requestCancellation: (id: string) =>
      // With an id of its own, the stand-in sends it again at each poll.
      portal.orderEvent(id, {
        id: 'request',
        fullCode: 'CONSUMER_CANCELLATION_REQUESTED',
        metadata: { CANCEL_REASON: 'Demora' },
      }),
  }
}

// A 503 leaves the customer unanswered, so the question returns at the next poll; a 400 is an
// answer, and the question stays away.
test.each([
  { reply: 'none', status: 503, asksAgain: [CANCELLATION] },
  { reply: 'a refusal', status: 400, asksAgain: [] },
])("a customer's cancellation whose answer gets $reply is asked about again: $asksAgain", async reply => {
  const { portal, receive, poll, answer, waiting, requestCancellation } = await openWithOrders()
  const { id } = await receive('1003')
  await requestCancellation(id)
  await portal.script({ path: `${MERCHANT_API}/order/v1.0/orders/${id}/denyCancellation`, status: reply.status })
  await poll()
  expect(waiting()).toEqual([CANCELLATION])
  await answer('Negar')
  await poll()
  expect(waiting()).toEqual(reply.asksAgain)
  // After the 503 this is the second attempt. After the 400 no question is left, so no button is
  // found and nothing happens.
  await answer('Negar')
  await poll()
  expect(waiting()).toEqual([])
})

test('whoever ordered days ahead is heard on the day for which he ordered', async () => {
  const { receive, poll, waiting, requestCancellation } = await openWithOrders()
  const daysFromNow = (days: number) => new Date(Date.now() + days * 24 * 3_600_000)
  const schedule = { deliveryDateTimeEnd: daysFromNow(0.1).toISOString() }
  const { id } = await receive('1003', { orderTiming: 'SCHEDULED', schedule })
  // By its creation the order is two days old, while its delivery window ends 0.1 days, or 2.4
  // hours, from now. The question has to follow the wanted time, not the age.
  await db.ifoodorder.update(id, { created: daysFromNow(-2), status: 'CONFIRMED' })
  await requestCancellation(id)
  await poll()
  expect(waiting()).toEqual([CANCELLATION])
})

test('who closes a question is not asked again, and a refund is asked about once, whatever is started anew', async () => {
  const { portal, order, receive, ask, answer, poll, dispatch, waiting } = await openWithOrders()
  const { id } = await receive('4713')
  await portal.orderEvent(id, { status: 'CONCLUDED', refundRequest: { status: 'PENDING' } })
  await poll()
  await order('4711')
  // Sorted, because the two marketplaces are asked side by side and the sequence of their
  // questions is not what is tested.
  expect(waiting().sort()).toEqual(['Consumidor pediu reembolso', FOOD99])
  await answer('Fechar')
  await answer('Fechar')
  await ask()
  expect(waiting()).toEqual([])

  // Emptying the notices forgets what was already told, as a new start would. The unconfirmed
  // 99Food order is asked about again, but the refund is not, so its memory can't rest on this
  // list alone.
  dispatch(HelperNotices.updateReducer({ notices: [] }))
  await ask()
  expect(waiting()).toEqual([FOOD99])
})

test.each(['CANCELLED', 'CONCLUDED'])('an order that is %s takes its questions with it', async fullCode => {
  const { portal, order, poll, dispatch, waiting, requestCancellation } = await openWithOrders()
  await order('1003')
  const [row] = await db.ifoodorder.toArray()
  await requestCancellation(row?.idifoodorder ?? '')
  await poll()
  expect(waiting()).toEqual([IFOOD, CANCELLATION])
  // One question is now open as a dialog while the other still waits; the final event must
  // withdraw both.
  await dispatch(openNextNotice())
  await portal.orderEvent(row?.idifoodorder ?? '', { fullCode })
  await poll()
  expect(waiting()).toEqual([])
})
