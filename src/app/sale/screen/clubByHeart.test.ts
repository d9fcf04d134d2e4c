// @vitest-environment jsdom

import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { sleep } from '@/helper/Function/sleep'
import { isOperatorAsked } from '@/payment/club/mercafacil/showClubMessage'
import { WAITING_FOR_CLUB } from '@/payment/customer/mercafacilBenefit'
import { isFinalizingSale } from '@/payment/records/finalizingFlag'
import type { SettingsPatch } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { DEMO_CRESCEVENDAS, DEMO_MERCAFACIL } from '../../../../standins/portal/outside/clubs'
import { type Checkout, countLostTexts, openCheckout } from './checkoutFixture'

/** The club gives 5 % off rice for 10,00. */
const LINE = '103 Enter'
/**
 * Cashback is booked under a payment method of its own. That is why a sale of 10,00 with 8,00 of
 * cashback is stored further down as two payments, 2 and 8.
 */
const CLUB: SettingsPatch = {
  mercafacil: { active: true, ...DEMO_MERCAFACIL, idpaymentmethodCashback: 'cashback' },
}
/**
 * The tests script the steps of the club's transaction under this path: start while products are
 * entered, pre-apply when payment begins, message for what the operator replies, and apply for the
 * discount itself.
 */
const TRANSACTION = `/relay/${DEMO_MERCAFACIL.serverUrl}/v2.2/transaction`
const ALWAYS = { times: Number.POSITIVE_INFINITY }
/**
 * F1 goes to payment, ArrowRight and Enter choose the method, 1000 is 10,00 and the last Enter
 * pays. Tests cut it up: slice(1) repeats a payment when the sale is already there, slice(0, 3)
 * stops before the amount.
 */
const BY_HEART = ['F1', 'ArrowRight', 'Enter', ...'1000', 'Enter']
/**
 * With input set the message opens the value getter, with the text as its title. Without it, as in
 * the cashback question, it becomes a dialog with one button for each response.
 */
const askFor = (text: string, responses = [{ button: 'OK', tag: 'ok' }]) => ({
  should_display_message: true,
  message: { text, input: true, input_field_identifier: 'document_no', responses },
})
const QUESTION = askFor('CPF do clube')
const CASHBACK = {
  should_display_message: true,
  message: {
    text: 'Usar R$ 8,00 de cashback?',
    responses: [
      { button: 'Sim', tag: 'yes' },
      { button: 'Não', tag: 'no' },
    ],
  },
}

/** At the pace of a hand, without waiting for what the keys do. A number is a pause. */
async function typeAhead({ press }: Checkout, keys: readonly (string | number)[]) {
  // Each key is followed by 100 ms, and a number adds to that: in [300, 'Enter', 300, 'Enter'] the
  // second Enter comes 400 ms after the first, not 300.
  for (const key of keys) {
    // The press is not awaited. Awaiting it would hold the next key back until the sale had dealt
    // with this one, and nothing would be typed ahead any more.
    if (typeof key === 'string') void press(key)
    await sleep(typeof key === 'string' ? 100 : key)
  }
}
const countTold = countLostTexts()
/**
 * Reads the payments stored in the database, not those of the open sale, so it stays empty until a
 * sale has been finished.
 */
const listPaid = async () => (await db.documentpayment.toArray()).map(payment => payment.total_payment)

// The product costs 10,00, so 5 % off leaves 9,50. The operator types 1000 before he can know of
// the discount, and what is stored must be the reduced price, not the amount he typed.
test('who pays by heart gets the discount of a club that answers after 0.3 s', async () => {
  const checkout = await openCheckout(CLUB)
  await checkout.operate(LINE)
  await checkout.portal.script({ path: `${TRANSACTION}/*`, delayMs: 300, ...ALWAYS })
  await typeAhead(checkout, BY_HEART)
  await expect.poll(listPaid).toEqual([9.5])
})

const isAsked = ({ getState }: Checkout) => isOperatorAsked(getState())

/** The next key comes as soon after the question as the hand says. */
async function waitUntilAsked(checkout: Checkout) {
  // Looks every 10 ms because the pauses typed next are counted from the moment the question
  // appears. It has no limit of its own: a question that never comes ends in the timeout of the
  // test.
  while (!isAsked(checkout)) await sleep(10)
}

/**
 * Stops just before payment: the product is entered and the answer to pre-apply is laid ready, but
 * F1 is left to the caller, so that he decides what is typed around it. An empty object as the
 * question lets the club ask nothing.
 */
async function askAtPayment(question: Record<string, unknown>, delayMs = 50) {
  const checkout = await openCheckout(CLUB)
  await checkout.operate(LINE)
  await checkout.rest()
  await checkout.portal.script({ path: `${TRANSACTION}/pre-apply`, delayMs, body: question })
  return checkout
}

const CPF = '24815360294'

// The eight keys of BY_HEART take about 800 ms, so a club 50 or 300 ms away asks in the middle of
// them and one 1000 ms away after the last. The rows with F1 alone have nothing typed ahead that
// could get lost.
test.each([
  { hand: BY_HEART, delayMs: 50 },
  { hand: BY_HEART, delayMs: 1000 },
  { hand: BY_HEART, delayMs: 300, asked: QUESTION, answer: [...CPF, 'Enter'] },
  { hand: ['F1'], delayMs: 300 },
  { hand: ['F1'], delayMs: 3000 },
])(
  'a payment typed as $hand in front of the question of a club $delayMs ms away counts once, typed again',
  async row => {
    const { hand, delayMs, asked = CASHBACK, answer = ['Enter'] } = row
    const checkout = await askAtPayment(asked, delayMs)
    const body = { loyalty: true, payment_discount: { discount_value: 8 } }
    // Of the 10,00 the club pays 8,00, which leaves 2,00 for the customer. The 10,00 typed again
    // then gives 8,00 of change.
    await checkout.portal.script({ path: `${TRANSACTION}/apply`, delayMs: 300, body })
    const told = countTold()
    await typeAhead(checkout, hand)
    await waitUntilAsked(checkout)
    await checkout.rest()
    // What was typed ahead is told as lost exactly once, however many keys it had. F1 alone is no
    // lost text, so nothing may be told for it.
    expect(countTold() - told).toBe(hand.length > 1 ? 1 : 0)
    await typeAhead(checkout, [...answer, ...BY_HEART.slice(1)])
    // Were the first typing counted as well, there would be more than these two payments. The rows
    // come in no promised order, hence the sorting; it compares as text, which is enough for
    // single digits.
    await expect.poll(async () => (await listPaid()).toSorted()).toEqual([2, 8])
    await checkout.rest()
    // The empty input shows that no digit of the first typing is left over to run into the next
    // amount.
    expect(checkout.sale()).toMatchObject({ totalChange: 8, interactiveHumanIn: '' })
  },
)

// The pauses stand for handling money or reading the total before typing on: 900 ms plus the 100
// ms behind the last key make the 1 s of the name, 1900 ms make the 2 s. The club asks after 50
// ms, so these keys fall on its question or just before it.
test.each([
  { name: 'An amount, the money taken for 1 s,', hand: [900, ...'12000', 'Enter'] },
  { name: 'An amount, the money taken for 2 s,', hand: [1900, ...'12000', 'Enter'] },
  { name: 'An Enter, the total read for 1 s,', hand: [900, 'Enter'] },
  { name: 'An Enter over a field, the total read for 1 s,', hand: [900, 'Enter'], asked: QUESTION },
  { name: 'A slow Enter for each step', hand: [300, 'Enter', 300, 'Enter'] },
  { name: 'An Enter long behind its amount', hand: [1300, ...'12000', 700, 'Enter', 300, 'Enter'] },
  { name: 'An Enter behind an amount typed before the question', hand: [...'12000', 1600, 'Enter', 300, 'Enter'] },
  { name: 'An Escape typed before the question', hand: [200, 'Escape'] },
])("$name does not give away the customer's cashback, and his change is right", async ({ hand, asked = CASHBACK }) => {
  const checkout = await askAtPayment(asked)
  const told = countTold()
  await typeAhead(checkout, [...BY_HEART.slice(0, 3), ...hand])
  await waitUntilAsked(checkout)
  await checkout.rest()
  await checkout.rest()
  // The question must still be open, and the operator must have been told that his keys were lost.
  // Comparing both as one pair shows both values when the test fails.
  expect([isAsked(checkout), countTold() > told]).toEqual([true, true])
  // Escape now declines the cashback on purpose, so the full 10,00 remain due. With 120,00 given
  // the change is 110; had an earlier key accepted the cashback, it would be more.
  await typeAhead(checkout, ['Escape', ...BY_HEART.slice(1, 3), ...'12000', 'Enter'])
  await expect.poll(() => checkout.sale().totalChange).toBe(110)
})

test('who answers the club before he can have read it, and presses again, is heard; yes is green, and no is red', async () => {
  const checkout = await askAtPayment(CASHBACK)
  await typeAhead(checkout, ['F1'])
  await waitUntilAsked(checkout)
  expect(checkout.dialog()?.buttons.map(({ color }) => color)).toEqual(['success', 'danger'])
  // An Enter 200 ms after the question is not taken for an answer. The next comes 400 ms behind
  // it, about 600 ms after the question, and closes it.
  await typeAhead(checkout, [200, 'Enter'])
  expect(isAsked(checkout)).toBe(true)
  await typeAhead(checkout, [300, 'Enter'])
  expect(isAsked(checkout)).toBe(false)
})

test('who chooses no before he can have read the question does not say yes', async () => {
  const checkout = await askAtPayment(CASHBACK)
  await typeAhead(checkout, ['F1'])
  await waitUntilAsked(checkout)
  // Counted from the question, ArrowRight comes at 200 ms and the two Enters at about 400 and 800
  // ms. The last 700 ms keep these keys apart from the deliberate choice that follows.
  await typeAhead(checkout, [200, 'ArrowRight', 100, 'Enter', 300, 'Enter', 700])
  await typeAhead(checkout, ['ArrowRight', 'Enter'])
  expect(isAsked(checkout)).toBe(false)
})

// The Enters of the first row come about 600, 1000 and 1400 ms after the question, behind an
// amount typed ahead. In the second row ArrowRight and Enter come twice, since the first pair at
// 200 ms may be too early to count.
test.each([
  { tag: 'yes', ahead: [...'12000'], hand: [600, 'Enter', 300, 'Enter', 300, 'Enter'] },
  { tag: 'no', hand: [200, 'ArrowRight', 'Enter', 300, 'ArrowRight', 'Enter'] },
])('who presses on until the club hears him is heard, and says $tag', async ({ tag, ahead = [], hand }) => {
  const checkout = await askAtPayment(CASHBACK)
  await typeAhead(checkout, ['F1', ...ahead])
  await waitUntilAsked(checkout)
  await typeAhead(checkout, hand)
  const replies = () => checkout.portal.calls(`${TRANSACTION}/message`)
  // The array has to match in length too: pressing on may send one reply to the club, not one for
  // each Enter.
  await expect.poll(async () => (await replies()).map(({ fields }) => fields.body)).toMatchObject([{ tag }])
})

test("who says no as the club asks, and goes on to choose how to pay, keeps the customer's cashback", async () => {
  const checkout = await askAtPayment(CASHBACK)
  await typeAhead(checkout, ['F1'])
  await waitUntilAsked(checkout)
  // Unlike an early Enter, an Escape 100 ms after the question does count, as a no, because
  // declining takes nothing from the customer. The Enter 600 ms later belongs to the choice of the
  // method and must not turn the reply into a yes.
  await typeAhead(checkout, [100, 'Escape', 500, 'Enter'])
  const replies = () => checkout.portal.calls(`${TRANSACTION}/message`)
  await expect.poll(async () => (await replies()).map(({ fields }) => fields.body)).toMatchObject([{ tag: 'no' }])
})

test('an Escape meant for the way back does not close a notice that nobody has read', async () => {
  // With OK as its one response this message is a notice and not a choice, so an early Escape
  // would decline nothing and merely hide the text. The Escape at 100 ms is ignored, the one at
  // about 900 ms closes it.
  const notice = { text: 'Parabéns, cliente ouro!', responses: [{ button: 'OK', tag: 'ok' }] }
  const checkout = await askAtPayment({ should_display_message: true, message: notice })
  await typeAhead(checkout, ['F1'])
  await waitUntilAsked(checkout)
  await typeAhead(checkout, [100, 'Escape'])
  expect(isAsked(checkout)).toBe(true)
  await typeAhead(checkout, [700, 'Escape'])
  expect(isAsked(checkout)).toBe(false)
})

test('who walks to no before he can have read the question does not say yes', async () => {
  const checkout = await askAtPayment(CASHBACK)
  await typeAhead(checkout, ['F1'])
  await waitUntilAsked(checkout)
  // ArrowRight comes at 100 ms, too early to count, and Enter at about 900 ms, late enough by
  // itself. Taken alone that Enter would press yes, though the operator believes he stands on no;
  // so the question stays until he chooses again.
  await typeAhead(checkout, [100, 'ArrowRight', 700, 'Enter', 700])
  expect(isAsked(checkout)).toBe(true)
  await typeAhead(checkout, ['ArrowRight', 'Enter'])
  expect(isAsked(checkout)).toBe(false)
})

// A blank in hand is a pause of 700 ms. Some rows would pass for a CPF: 111 typed ahead and 444
// 777 35 make eleven digits with valid check digits, and 3700 filled up with zeros has them too,
// as 3·3 + 7·2 = 23 leaves 1 over 11, which gives 0.
test.each([
  { name: "A customer's number typed at once and in groups", hand: '248 153 602 94' },
  { name: "A customer's number begun before the club asked for it", ahead: [...'111'], hand: '444 777 35' },
  { name: 'An amount typed as the club asks for the customer', hand: '5000' },
  { name: 'An amount, the money taken for a while,', hand: ' 12000' },
  { name: 'An amount that would be a valid CPF', hand: ' 3700' },
])("$name is nobody else's number, and his own counts whole", async ({ ahead = [], hand }) => {
  const checkout = await askAtPayment(QUESTION)
  await typeAhead(checkout, ['F1', ...ahead])
  await waitUntilAsked(checkout)
  await typeAhead(
    checkout,
    [...hand].map(key => (key === ' ' ? 700 : key)),
  )
  await typeAhead(checkout, ['Enter'])
  await checkout.rest()
  // The question is still open and its field is empty again, so the digits refused cannot become
  // the beginning of the number typed next.
  expect(checkout.getState().HelperValueGetter).toMatchObject({ visible: true, value: '' })
  expect(checkout.sale().customerCpfCnpjPromotion).toBeFalsy()
  // The same eleven digits typed in one go, after the hand has rested, are accepted and kept in
  // their formatted form.
  await typeAhead(checkout, [...CPF, 'Enter'])
  expect(checkout.sale().customerCpfCnpjPromotion).toBe('248.153.602-94')
})

test("a scanner with two Enters reads the customer's card behind the question, and pays nothing", async () => {
  const checkout = await askAtPayment(QUESTION)
  // Puts cash first among the methods, so that a stray Enter at their choice would pay in cash and
  // show up in the payments below.
  await db.paymentmethod.update('cash', { sequence: -1 })
  const told = countTold()
  await typeAhead(checkout, ['F1'])
  await waitUntilAsked(checkout)
  await sleep(400)
  // The reply to the CPF is at once a second question. The scanner's first Enter sends the number,
  // and its second falls towards the cashback, which it must not accept.
  await checkout.portal.script({ path: `${TRANSACTION}/message`, body: CASHBACK })
  await checkout.scan(CPF, ['Enter', 'Enter'])
  await expect.poll(() => checkout.dialog()?.text).toContain('cashback')
  // A product is told as a reading, and the next Enter answers.
  await checkout.scan('7891000000106', ['Enter', 'Enter'])
  await typeAhead(checkout, [700, 'Enter'])
  expect(isAsked(checkout)).toBe(false)
  await checkout.settle()
  // The card has been read as the customer's, yet the sale still waits for a method and holds no
  // payment: none of the scanner's four Enters has paid.
  expect(checkout.sale()).toMatchObject({
    saleStatus: is.STATUS_WAITING_PAYMENT_METHOD,
    customerCpfCnpjPromotion: '248.153.602-94',
    paymentList: [],
  })
  expect(countTold()).toBe(told)
})

test('the Enter meant for the discounts of a club that fails does not pay a card sale in cash', async () => {
  const checkout = await openCheckout({ crescevendas: { active: true, ...DEMO_CRESCEVENDAS } })
  // With cash in front, an Enter that slips through to the choice of the method would pay this
  // sale in cash.
  await db.paymentmethod.update('cash', { sequence: -1 })
  await checkout.operate(`${LINE} F1 ${CPF} Enter`)
  const path = `/relay/${DEMO_CRESCEVENDAS.serverUrl}/admin/api/v2/shops`
  await checkout.portal.script({ path, status: 500, ...ALWAYS })
  const told = countTold()
  await typeAhead(checkout, ['Enter', 300, 'Enter', 300])
  // Until the hand has come to rest the question before it lies under the veil.
  expect([checkout.getState().HelperLoading.show, isAsked(checkout)]).toEqual([true, false])
  await waitUntilAsked(checkout)
  await checkout.rest()
  // The Enters typed while the club was failing are told once as lost. After the Escape the sale
  // must still wait for a method.
  expect(countTold()).toBe(told + 1)
  await typeAhead(checkout, ['Escape'])
  await checkout.settle()
  expect(checkout.sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_METHOD)
})

// Both rows fail the lookup of the customer. In the first the club's question comes behind the
// notice of the failure, and both must be reachable in turn; in the second the club asks nothing,
// but a whole payment has been typed ahead.
test.each([
  {
    name: 'leave the counter dead behind the question of his club',
    asked: CASHBACK,
    answers: ['Houve uma falha', 'Clube de promoções'],
  },
  {
    name: 'pay with what was typed ahead, once that is told',
    asked: {},
    answers: ['Houve uma falha'],
    delayMs: 1500,
    ahead: ['Enter', ...'5000', 'Enter'],
  },
])(
  'a customer who cannot be looked up for his NF-e does not $name',
  async ({ asked, answers, delayMs, ahead = [] }) => {
    const checkout = await openCheckout({
      ...CLUB,
      general: { autoAskCustumerCpfCnpj: true },
      fiscal: { active: true, transmit55WhenCnpj: true },
    })
    await checkout.operate(`${LINE} F1`)
    await checkout.portal.script({ path: '/customer/search', status: 422, ...ALWAYS })
    await checkout.portal.script({ path: `${TRANSACTION}/pre-apply`, delayMs, body: asked })
    // Fourteen digits make a CNPJ, for which the settings above ask for an NF-e, and that needs
    // the customer's data from the search that fails.
    await typeAhead(checkout, [...'45997418000153', 'Enter', ...ahead])
    for (const title of answers) {
      await expect.poll(() => checkout.dialog()?.title).toBe(title)
      // Waits until the notice can have been read, as an Escape pressed sooner might not close it,
      // and the next title would never come.
      await typeAhead(checkout, [700, 'Escape'])
    }
    await checkout.settle()
    expect(checkout.sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_METHOD)
  },
)

// F1 follows the Enter of the product by 100 ms: a start answered after 80 ms asks just before it,
// one after 700 ms well into the payment. The last row types a whole payment on top.
test.each([
  { hand: 'pays while the club is slow', startMs: 700 },
  { hand: 'pays as it answers', startMs: 80 },
  { hand: 'pays by heart', startMs: 80, ahead: BY_HEART.slice(1) },
])(
  'the club knows whose discount it gives: who $hand is asked for the customer before all else',
  async ({ startMs, ahead = [] }) => {
    const checkout = await openCheckout(CLUB)
    const start = { transaction_id: 't', ...QUESTION }
    await checkout.portal.script({ path: `${TRANSACTION}/start`, delayMs: startMs, body: start })
    await checkout.portal.script({ path: `${TRANSACTION}/message`, body: askFor('CPF do titular') })
    await checkout.portal.script({ path: `${TRANSACTION}/pre-apply`, body: askFor('CPF do cupom') })
    await typeAhead(checkout, [...'103', 'Enter', 'F1', ...ahead])
    // The start, the reply to it and the pre-apply each ask for a number under a title of their
    // own, so the order of the titles shows that no step overtakes another.
    for (const title of ['CPF do clube', 'CPF do titular', 'CPF do cupom']) {
      await expect.poll(() => checkout.getState().HelperValueGetter).toMatchObject({ visible: true, title })
      await checkout.rest()
      await checkout.rest()
      // After two rests the title is still the same: the keys typed ahead have neither answered
      // this question nor let the next one take its place.
      expect(checkout.getState().HelperValueGetter.title).toBe(title)
      await typeAhead(checkout, [...CPF, 'Enter'])
    }
  },
)

// The club takes 9 s, longer than any hand here. An amount typed in one go with the method pays
// the full 10,00 without a discount, but an Enter after a pause must not stand for an amount.
test.each([
  { name: 'who types on pays', hands: [BY_HEART], paid: [10] },
  {
    name: 'a second Enter out of impatience pays nothing',
    hands: [['F1', 'ArrowRight', 'Enter'], ['Enter']],
    paid: [],
  },
  { name: 'who looks at the methods first chooses one', hands: [['F1'], ['ArrowRight'], ['Enter']], paid: [] },
])('while the club is silent $name', async ({ hands, paid }) => {
  const checkout = await openCheckout(CLUB)
  await checkout.operate(LINE)
  await checkout.portal.script({ path: `${TRANSACTION}/*`, delayMs: 9000, ...ALWAYS })
  for (const hand of hands) {
    await typeAhead(checkout, hand)
    // This pause is what makes separate hands of the rows; without it the second Enter would be
    // part of one quick typing.
    await sleep(700)
  }
  await checkout.settle()
  expect(await listPaid()).toEqual(paid)
  // The method has been chosen and the sale now waits for the amount, so the Enters were used for
  // the choice and for nothing more.
  if (paid.length === 0) expect(checkout.sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_VALUE)
})

test("where the cashback pays all, the amount typed by heart is no product of the next customer's", async () => {
  const checkout = await openCheckout(CLUB)
  await checkout.operate(LINE)
  // A cashback of 50,00 more than covers the 10,00 of the sale, so nothing remains to be paid when
  // the typed amount arrives.
  const body = { loyalty: true, payment_discount: { discount_value: 50 } }
  await checkout.portal.script({ path: `${TRANSACTION}/apply`, delayMs: 300, body })
  await typeAhead(checkout, ['F1', 'Enter', ...'101', 'Enter'])
  await checkout.rest()
  expect(checkout.listTold()).toMatchObject([{ title: 'Clube de promoções' }])
  // Were 101 and its Enter taken as a product, the list would hold a second line. Only 10 is
  // stored in the end, not the 50 the club offered.
  expect(checkout.sale()).toMatchObject({ totalRemaining: 0, productList: [{ price: 10 }] })
  await checkout.operate('Enter Enter')
  expect(await listPaid()).toEqual([10])
})

test("a club's question cuts no CPF in two that is typed at the start of a sale", async () => {
  const checkout = await openCheckout({ ...CLUB, general: { askCustomerCpfCnpjOnStartSale: true } })
  await checkout.portal.script({
    path: `${TRANSACTION}/start`,
    delayMs: 400,
    body: { transaction_id: 't', ...QUESTION },
  })
  // Eleven digits take 1.1 s and the club answers after 0.4 s, in the middle of the number. All
  // eleven must reach the sale's own field; the club's question opens after the Enter.
  await typeAhead(checkout, [...'103', 'Enter', ...'24815360294'])
  expect(checkout.sale().interactiveHumanIn).toBe('24815360294')
  await checkout.operate('Enter')
  expect(checkout.sale().customerCpfCnpj).toBe('248.153.602-94')
  await expect.poll(() => checkout.getState().HelperValueGetter).toMatchObject({ visible: true, title: 'CPF do clube' })
})

test.each([is.SALEMODEL_TRADITIONAL, is.SALEMODEL_CATEGORIZED] as const)(
  'nobody pays again because nothing seems to happen: whoever waits for the club is told, once: %s',
  async saleModel => {
    const checkout = await openCheckout({ ...CLUB, general: { saleModel } })
    await checkout.operate(LINE)
    await checkout.portal.script({ path: `${TRANSACTION}/pre-apply`, delayMs: 1500, body: CASHBACK })
    await checkout.portal.script({ path: `${TRANSACTION}/apply`, delayMs: 1500 })
    // Without a match this gives undefined and not 0, which is why the checks for the vanished
    // words expect undefined. A count of 1 also rules out that the screen says it twice.
    const countWords = () => document.body.textContent.match(/aguarde: consultando o clube/gi)?.length
    await typeAhead(checkout, ['F1'])
    await expect.poll(countWords).toBe(1)
    await waitUntilAsked(checkout)
    await checkout.rest()
    // While the question is open the club waits for the operator and not he for the club, so the
    // words go. They return after his answer, until apply has come back.
    expect(countWords()).toBeUndefined()
    await typeAhead(checkout, ['Enter'])
    await expect.poll(countWords).toBe(1)
    await checkout.settle()
    await expect.poll(countWords).toBeUndefined()
  },
)

// The eight keys and the pause of 800 ms take about 1600 ms, and the club answers 1800 ms after
// being asked. So goesOn begins shortly before the change appears, and its keys run on over it.
test.each([
  { name: 'who types the payment twice', goesOn: (checkout: Checkout) => typeAhead(checkout, BY_HEART.slice(1)) },
  {
    name: 'who sees it as he begins to, and is closed when he has',
    goesOn: (checkout: Checkout) => typeAhead(checkout, ['ArrowRight', 1400, 'Enter']),
  },
  {
    name: 'who types it again while the sale is being stored',
    goesOn: async (checkout: Checkout) => {
      // Waits for the short time in which the sale is being written, so that the keys fall into it
      // and not before or after.
      while (!isFinalizingSale()) await sleep(5)
      await typeAhead(checkout, BY_HEART.slice(1))
    },
  },
  {
    name: 'who scans for the next customer meanwhile',
    goesOn: (checkout: Checkout) => checkout.scan('7891000000106'),
    next: [{ product_code: '7891000000106', quantity: 1 }],
  },
])('the change of a sale that waited for the club can be read by $name', async ({ goesOn, next = [] }) => {
  const checkout = await askAtPayment({}, 1800)
  let shownAt = 0
  // Measures how long the change stays on the screen: the first state with that status sets the
  // start, and the first state without it afterwards gives the time. It subscribes before the
  // typing, or a quick change could be missed.
  const readFor = new Promise<number>(resolve => {
    checkout.store.subscribe(() => {
      if (checkout.sale().saleStatus === is.STATUS_WAITING_PAYMENT_CHANGE) shownAt ||= performance.now()
      else if (shownAt) resolve(performance.now() - shownAt)
    })
  })
  await typeAhead(checkout, [...BY_HEART.slice(0, 3), ...'5000', 'Enter', 800])
  await goesOn(checkout)
  const milliseconds = await readFor
  // Further keys may not wipe the change away before it can be read, nor may it stay and block the
  // counter.
  expect(milliseconds).toBeGreaterThan(700)
  expect(milliseconds).toBeLessThan(1800)
  await checkout.settle()
  // Keys typed twice leave the next sale empty, while a product scanned meanwhile is kept as its
  // first line.
  expect(checkout.sale().productList).toMatchObject(next)
})

// An empty text is a touch that meets no button. Eight touches 220 ms apart take about 1.8 s from
// 0.7 s after F1 on, so they begin before the club answers at 1.5 s and end after it.
test.each([
  { finger: 'goes from cash to the card while the club is slow', touches: ['Dinheiro', 300, 'Crédito'] },
  { finger: 'is down on the card as the club answers', touches: ['Dinheiro', 600, '', 'until it answers', 'Crédito'] },
  {
    finger: 'types an amount in front of its keypad, over other ways to pay,',
    touches: ['Dinheiro', ...Array.from({ length: 8 }, () => [220, 'Pix']).flat()],
  },
  {
    finger: 'types an amount in front of its keypad, beside the ways to pay,',
    touches: ['Dinheiro', ...Array.from({ length: 8 }, () => [220, '']).flat()],
    isClear: true,
  },
])('a finger that $finger leaves neither a card uncharged nor a wrong change', async ({ touches, isClear = false }) => {
  const checkout = await openCheckout({ ...CLUB, general: { saleModel: is.SALEMODEL_CATEGORIZED } })
  await checkout.operate(LINE)
  await checkout.portal.script({ path: `${TRANSACTION}/pre-apply`, delayMs: 1500, body: {} })
  await typeAhead(checkout, ['F1', 600])
  const isWaiting = () => checkout.sale().interactiveMachine === WAITING_FOR_CLUB
  for (const touch of touches) {
    if (typeof touch === 'number') await sleep(touch)
    else if (touch === 'until it answers') while (isWaiting()) await sleep(1)
    else {
      // The pointerdown is sent to the window for each touch, also for one that meets no button,
      // so that the sale can notice a finger still at work.
      window.dispatchEvent(new MouseEvent('pointerdown'))
      if (touch) await checkout.hit(`!${touch}`)
    }
  }
  // Right after the last touch nothing has been chosen or told yet; the outcome is settled once
  // the finger rests.
  expect([checkout.sale().saleStatus, checkout.listTold()]).toEqual([is.STATUS_WAITING_PAYMENT_METHOD, []])
  await checkout.rest()
  await checkout.settle()
  const text = expect.stringContaining('ESCOLHA DE NOVO A FORMA DE PAGAMENTO.')
  expect(checkout.listTold()).toMatchObject(isClear ? [] : [{ text }])
  // Touches beside the buttons leave cash chosen, so the amount can follow at once. Otherwise
  // Enter closes the notice and cash is chosen anew. 20,00 for a sale of 10,00 gives at least
  // 10,00 of change, more with a discount.
  await checkout.operate(isClear ? '2000 Enter' : 'Enter !Dinheiro 2000 Enter')
  expect(checkout.sale().totalChange).toBeGreaterThanOrEqual(10)
})

test('a finger that touches cash again and again, since nothing happens, is asked for the amount', async () => {
  const checkout = await openCheckout({ ...CLUB, general: { saleModel: is.SALEMODEL_CATEGORIZED } })
  await checkout.operate(LINE)
  await checkout.portal.script({ path: `${TRANSACTION}/pre-apply`, delayMs: 1000, body: {} })
  await typeAhead(checkout, ['F1'])
  // Twelve touches 400 ms apart last about 4.8 s, far beyond the club's answer after 1 s. Since
  // they all name the same method, they must not keep putting the choice off.
  for (let touches = 0; touches < 12; touches += 1) {
    window.dispatchEvent(new MouseEvent('pointerdown'))
    await checkout.hit('!Dinheiro')
    await sleep(400)
  }
  expect(checkout.sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_VALUE)
})

test('a product typed as the club asks for the customer is not taken for his CPF, and forgotten', async () => {
  const checkout = await openCheckout(CLUB)
  await checkout.portal.script({
    path: `${TRANSACTION}/start`,
    delayMs: 100,
    body: { transaction_id: 't', ...QUESTION },
  })
  await typeAhead(checkout, [...'103', 'Enter'])
  await waitUntilAsked(checkout)
  // The first 517 starts 700 ms after the question, so its digits are not simply too early; they
  // are refused because three digits are no CPF.
  await typeAhead(checkout, [700, ...'517', 'Enter', 300, ...'517', 'Enter', 300])
  expect(isAsked(checkout)).toBe(true)
  expect(checkout.sale().customerCpfCnpjPromotion).toBeFalsy()
  await typeAhead(checkout, ['Enter'])
  const replies = () => checkout.portal.calls(`${TRANSACTION}/message`)
  // An Enter on the empty field declines with null. It is the one reply the club gets, so neither
  // 517 was sent to it before.
  await expect
    .poll(async () => (await replies()).map(({ fields }) => fields.body))
    .toMatchObject([{ input_value: null }])
})
