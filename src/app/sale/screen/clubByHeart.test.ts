// @vitest-environment jsdom

import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { sleep } from '@/helper/Function/sleep'
import { isOperatorAsked } from '@/payment/club/mercafacil/showClubMessage'
import type { SettingsPatch } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { DEMO_MERCAFACIL } from '../../../../standins/portal/outside/clubs'
import { type Checkout, openCheckout } from './checkoutFixture'

/** The club gives 5 % off rice for 10,00. */
const LINE = '103 Enter'
const CLUB: SettingsPatch = {
  mercafacil: { active: true, ...DEMO_MERCAFACIL, idpaymentmethodCashback: 'cashback' },
}
const TRANSACTION = `/relay/${DEMO_MERCAFACIL.serverUrl}/v2.2/transaction`
const ALWAYS = { times: Number.POSITIVE_INFINITY }
const BY_HEART = ['F1', 'ArrowRight', 'Enter', ...'1000', 'Enter']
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

/** At the pace of a hand, without waiting for what the keys do. */
async function typeAhead({ press }: Checkout, keys: readonly string[]) {
  for (const key of keys) {
    void press(key)
    await sleep(100)
  }
}
const listPaid = async () => (await db.documentpayment.toArray()).map(payment => payment.total_payment)

test('who pays by heart gets the discount of a club that answers after 0.3 s', async () => {
  const checkout = await openCheckout(CLUB)
  await checkout.operate(LINE)
  await checkout.portal.script({ path: `${TRANSACTION}/*`, delayMs: 300, ...ALWAYS })
  await typeAhead(checkout, BY_HEART)
  await expect.poll(listPaid).toEqual([9.5])
})

const isAsked = ({ getState }: Checkout) => isOperatorAsked(getState())

test.each([
  { name: 'pays by heart', hand: BY_HEART, delayMs: 50 },
  { name: 'pays by heart', hand: BY_HEART, delayMs: 1000 },
  { name: 'pays by heart', hand: BY_HEART, delayMs: 300, asked: QUESTION, answer: [...'24815360294', 'Enter'] },
  { name: 'answers and types on', hand: ['F1'], delayMs: 300 },
  { name: 'answers and types on', hand: ['F1'], delayMs: 3000 },
])('who $name hears the question of a club $delayMs ms away, and pays what the cashback leaves', async row => {
  const { hand, delayMs, asked = CASHBACK, answer = ['Enter'] } = row
  const checkout = await openCheckout(CLUB)
  await checkout.operate(LINE)
  await checkout.rest()
  await checkout.portal.script({ path: `${TRANSACTION}/pre-apply`, delayMs, body: asked })
  const body = { loyalty: true, payment_discount: { discount_value: 8 } }
  await checkout.portal.script({ path: `${TRANSACTION}/apply`, delayMs: 300, body })
  await typeAhead(checkout, hand)
  await expect.poll(() => isAsked(checkout)).toBe(true)
  await checkout.rest()
  await typeAhead(checkout, [...answer, ...BY_HEART.slice(hand.length)])
  await expect.poll(async () => (await listPaid()).toSorted()).toEqual([2, 8])
})

test("the amount of who took the money first does not spend the customer's cashback, and is counted whole", async () => {
  const checkout = await openCheckout(CLUB)
  await checkout.operate(LINE)
  await checkout.rest()
  await checkout.portal.script({ path: `${TRANSACTION}/pre-apply`, delayMs: 50, body: CASHBACK })
  await typeAhead(checkout, BY_HEART.slice(0, 3))
  await sleep(700)
  await typeAhead(checkout, [...'1500', 'Enter'])
  await checkout.rest()
  expect(isAsked(checkout)).toBe(true)
  await checkout.rest()
  await typeAhead(checkout, ['Escape'])
  await expect.poll(() => checkout.sale().totalChange).toBe(5)
})

test.each([
  { name: 'a CPF read from his card', asked: QUESTION, code: '24815360294' },
  { name: 'a product scanned over the question', asked: CASHBACK, code: '7891000000106', touched: '!Sim' },
])('behind $name the Enter that chose how to pay still counts', async ({ asked, code, touched = '' }) => {
  const checkout = await openCheckout(CLUB)
  await db.paymentmethod.update('cash', { sequence: -1 })
  await checkout.operate(LINE)
  await checkout.rest()
  await checkout.portal.script({ path: `${TRANSACTION}/pre-apply`, body: asked })
  await typeAhead(checkout, ['F1', 'Enter', ...'1000', 'Enter'])
  await expect.poll(() => isAsked(checkout)).toBe(true)
  await checkout.rest()
  await checkout.scan(code)
  await checkout.hit(touched)
  await expect.poll(listPaid).toEqual([10])
})

test('what the club asks at the payment does not replace its first question', async () => {
  const checkout = await openCheckout(CLUB)
  const start = { transaction_id: 't', ...QUESTION }
  await checkout.portal.script({ path: `${TRANSACTION}/start`, delayMs: 700, body: start })
  await checkout.portal.script({ path: `${TRANSACTION}/pre-apply`, body: askFor('CPF do cupom') })
  await typeAhead(checkout, [...'103', 'Enter', 'F1'])
  for (const title of ['CPF do clube', 'CPF do cupom']) {
    await expect.poll(() => checkout.getState().HelperValueGetter).toMatchObject({ visible: true, title })
    await checkout.rest()
    await checkout.rest()
    expect(checkout.getState().HelperValueGetter.title).toBe(title)
    await typeAhead(checkout, ['Escape'])
  }
})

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
    await sleep(700)
  }
  await checkout.settle()
  expect(await listPaid()).toEqual(paid)
  if (paid.length === 0) expect(checkout.sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_VALUE)
})

test("where the cashback pays all, the amount typed by heart is no product of the next customer's", async () => {
  const checkout = await openCheckout(CLUB)
  await checkout.operate(LINE)
  const body = { loyalty: true, payment_discount: { discount_value: 50 } }
  await checkout.portal.script({ path: `${TRANSACTION}/apply`, delayMs: 300, body })
  await typeAhead(checkout, ['F1', 'Enter', ...'101', 'Enter'])
  await checkout.rest()
  expect(checkout.listTold()).toMatchObject([{ title: 'Clube de promoções' }])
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
  await typeAhead(checkout, [...'103', 'Enter', ...'24815360294'])
  expect(checkout.sale().interactiveHumanIn).toBe('24815360294')
  await checkout.operate('Enter')
  expect(checkout.sale().customerCpfCnpj).toBe('248.153.602-94')
  await expect.poll(() => checkout.getState().HelperValueGetter).toMatchObject({ visible: true, title: 'CPF do clube' })
})
