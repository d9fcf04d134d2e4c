// @vitest-environment jsdom

import { expect, test } from 'vitest'
import { makeLine } from '@/sale/engine/openTestSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { isSaleGateClosed } from '@/sale/input/passSaleGate'
import type { SettingsPatch } from '@/type/HelperSettings'
import { DEMO_PIX_TOKEN } from '../../../../standins/portal/outside/pixProvider'
import { compare, openCheckout } from './checkoutFixture'

/** Something asked outside, and the keys that lead there: the last one asks. */
interface Question {
  path: string
  keys: string
  settings?: SettingsPatch
  /** What a key that waited for the answer may do behind it. */
  keeps?: RegExp
}

const LINE = '101 Enter'
const PAYMENT = `${LINE} F1`
const JOANA = '24815360294'
const ACCOUNTS: SettingsPatch = { covenant: { active: true }, finance: { active: true } }

const QUESTIONS: readonly Question[] = [
  // Products
  { path: '/product/code-status', keys: '999 Enter' },
  {
    path: '/product/stock',
    keys: LINE,
    settings: { stock: { active: true, preventOutOfStockSale: true } },
    keeps: /productQuantity: null → 1/,
  },

  // Customers and clubs
  { path: '/customer/fidelity/list', keys: `F9 ${JOANA} Enter`, settings: { fidelity: { active: true } } },
  {
    path: '/customer/fidelity/list',
    keys: `INFORM_CPF_FIDELITY ${JOANA} Enter`,
    settings: { fidelity: { active: true } },
  },
  { path: '/customer/vip', keys: `F9 ${JOANA} Enter`, settings: { vip: { active: true } } },
  { path: '/customer/search', keys: 'CONSULT_CUSTOMER Joana' },
  { path: '/customer/finance/list', keys: `CUSTOMER_BILL_PAYMENT ${JOANA} Enter`, settings: ACCOUNTS },
  {
    path: '/customer/finance/statement',
    keys: `CUSTOMER_BILL_PAYMENT ${JOANA} Enter REPRINT_SALE`,
    settings: ACCOUNTS,
  },
  {
    path: '/verantis/validate',
    keys: `${PAYMENT} ${JOANA} Enter`,
    settings: { verantis: { active: true }, fiscal: { active: true } },
  },

  // Payment
  { path: '/document/search-exchange-voucher', keys: `${PAYMENT} #exchange 12 Enter` },
  {
    path: '/returnablecontrol/search',
    keys: `${PAYMENT} RETURNABLE_DISCOUNT 12 Enter`,
    settings: { general: { activeReturnableControl: true } },
  },
  {
    path: '/relay/https://pix.example/v1/payments',
    keys: `${PAYMENT} #pix Enter`,
    settings: { mercadopago: { active: true, accessToken: DEMO_PIX_TOKEN } },
  },

  // Comandas, orders, stored sales
  { path: '/presale/insert', keys: 'START_PRESALE 7 Enter', settings: { presale: { active: true } } },
  { path: '/presale/product/list', keys: 'START_PRESALE 7 Enter', settings: { presale: { active: true } } },
  { path: '/presale/list', keys: 'MANAGE_PRESALE_DEFAULT', settings: { presale: { active: true } } },
]

/** The veil goes with its request; the rest is the browser's and the clock's. */
const BESIDE = new Set([
  ...['HelperLoading', 'loading', 'loadingText', 'loadingIcon', 'lastSceneSaleState', 'clockOffset', 'lastSignal'],
  ...['preSaleCounterDefault', 'interactiveHumanPristine', 'secretKey'],
])

/** Asks the question and holds its answer back. */
async function ask({ path, keys, settings }: Question) {
  const checkout = await openCheckout(settings)
  const { operate, hit, look, portal, rest, getState } = checkout
  const [last = ''] = keys.match(/\S+$/) ?? []
  await operate(keys.slice(0, -last.length))
  let answer = () => {}
  const until = new Promise<void>(resolve => {
    answer = resolve
  })
  const countCalls = async () => (await portal.calls(path)).length
  const asked = await countCalls()
  await portal.script({ path, until, times: Number.POSITIVE_INFINITY })
  await hit(last)
  await expect.poll(countCalls).toBeGreaterThan(asked)
  return {
    ...checkout,
    /** Under the veil, and while the sale is busy, no key counts. */
    isHeld: isSaleGateClosed(getState) || getState().HelperLoading.show,
    last,
    async answer() {
      answer()
      await rest()
      return { seen: look(BESIDE), calls: (await countCalls()) - asked }
    },
  }
}

const NAME = '$path after $keys'

test.each(QUESTIONS)(`${NAME}: a late answer changes nothing in the next sale`, async question => {
  const { dispatch, fill, rest, look, answer } = await ask(question)
  await dispatch(resetSaleState())
  await fill({ productList: [makeLine()] })
  await rest()
  const before = look(BESIDE)
  expect(compare(before, (await answer()).seen)).toEqual([])
})

/** What each answer does when nobody presses anything. */
const undisturbed = new Map<Question, Awaited<ReturnType<Awaited<ReturnType<typeof ask>>['answer']>>>()

test.each(QUESTIONS)(`${NAME}: an answer that is waited for counts`, async question => {
  const { look, answer } = await ask(question)
  const before = look(BESIDE)
  const usual = await answer()
  undisturbed.set(question, usual)
  expect(compare(before, usual.seen)).not.toEqual([])
})

test.each(QUESTIONS)(`${NAME}: Escape leaves the question, or the same key and Escape wait with it`, async question => {
  const { isHeld, last, hit, rest, look, answer } = await ask(question)
  await hit(isHeld ? `${last} Escape Escape` : 'Escape Escape')
  await rest()
  const before = look(BESIDE)
  const { seen, calls } = await answer()
  if (!isHeld) return expect(compare(before, seen)).toEqual([])
  const usual = undisturbed.get(question)
  const differences = compare(usual?.seen ?? new Map(), seen).filter(text => !question.keeps?.test(text))
  expect({ differences, calls }).toEqual({ differences: [], calls: usual?.calls })
})
