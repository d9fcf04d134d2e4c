// @vitest-environment jsdom

import { describe, expect, onTestFinished, test } from 'vitest'
import { askPermission } from '@/core/permission/askPermission'
import { dialogConfirm } from '@/core/slices/dialogQueue'
import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { sleep } from '@/helper/Function/sleep'
import { makeLine } from '@/sale/engine/openTestSale'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { areKeysKept, isSaleBusy } from '@/sale/input/saleGate'
import type { SettingsPatch } from '@/type/HelperSettings'
import { SALEMODEL_CATEGORIZED, SALEMODEL_TRADITIONAL } from '@/type/sale'
import { DEMO_CRESCEVENDAS, DEMO_MERCAFACIL } from '../../../../standins/portal/outside/clubs'
import { DEMO_PIX_TOKEN } from '../../../../standins/portal/outside/pixProvider'
import { startScale } from '../../../../standins/scale'
import { type Checkout, compare, openCheckout } from './checkoutFixture'

/** An IntPos client, which is asked through a file. */
const CARD = 'card'
/**
 * Like `CARD`, a name in place of a Portal path: `ask` counts these requests at the device itself,
 * not at the Portal.
 */
const SCALE = 'scale'

/** Something asked outside, and the keys that lead there: the last one asks. */
interface Question {
  /**
   * Where the question arrives. For the Portal's questions the same text is used to count the
   * calls and to hold the answer back.
   */
  path: string
  /**
   * Keys parted by spaces. `ask` cuts off the last word and presses it alone, once the answer is
   * being held back, so that word has to be the one that asks.
   */
  keys: string
  settings?: SettingsPatch
  /**
   * Runs when the checkout is open but before the first key, for records that the question needs
   * to find.
   */
  before?: (checkout: Checkout) => unknown
  /** What a key that waited for the answer may do behind it. */
  keeps?: RegExp
  /** Its window stands there before the answer, or the same key prints what it shows; Escape leaves it. */
  isOpen?: true
}

/**
 * Sells one can for 4.50, the amount that the tests with a payment or a return expect further
 * down.
 */
const LINE = '101 Enter'
const PAYMENT = `${LINE} F1`
const [_CPF, JOANA] = ['52998224725', '24815360294']
const COMPANY = '44555666000181'
const ACCOUNTS: SettingsPatch = { covenant: { active: true }, finance: { active: true } }
const ORDERS: SettingsPatch = { customerOrder: { active: true } }
const COUPON: SettingsPatch = {
  store: { stateCode: '35', cnpj: '11.222.333/0001-81' },
  fiscal: { active: true, documentSeries65: 1, nextDocumentNumber65: 1 },
}
const RETURNS: SettingsPatch = { saleReturn: { active: true, searchDocumentsOnPortal: true } }

/** What another checkout has sold. */
async function sellElsewhere({ portal }: Checkout) {
  // One can at 4.50 makes the document's total. It carries the number 12, so typing 99 at a return
  // does not name it.
  const line = { idproduct: 'lata', product_name: 'REFRIGERANTE LATA', quantity: 1, price: 4.5, sequential: 1 }
  const sale = { iddocument: 'sold', operation: 'sale', status: 'active', document_number: 12, total_document: 4.5 }
  await portal.records('document', [{ ...sale, documentproduct: [line] }])
}

/**
 * Each row goes through the late, the awaited and the refused answer; rows with `isOpen` skip the
 * test of impatient keys. Rows are told apart as objects, so one path may stand here several times
 * with other keys or settings.
 */
const QUESTIONS: readonly Question[] = [
  // Products
  { path: '/product/code-status', keys: '999 Enter' },
  {
    path: '/product/stock',
    keys: LINE,
    settings: { stock: { active: true, preventOutOfStockSale: true } },
    keeps: /productQuantity: null → 1/,
  },

  {
    path: '/product/stock-list',
    keys: 'lat',
    settings: { stock: { active: true, showStockOnProductConsult: true } },
    before: ({ portal }) => portal.records('stock', [{ idproduct: 'lata', quantity: 240 }]),
  },
  // Another test may have taken the number of the scale's port meanwhile.
  { path: SCALE, keys: '45 Enter', keeps: /productQuantity: null → 1|"port":/ },
  {
    path: SCALE,
    keys: '2000045005006 Enter',
    settings: { general: { enableBalanceLabelWeightCheck: true } },
    keeps: /"port":/,
  },

  // Customers and clubs
  {
    path: '/customer/fidelity/list',
    keys: `F9 ${JOANA} Enter`,
    settings: { fidelity: { active: true } },
    keeps: /productQuantity: null → 1/,
  },
  {
    path: '/customer/fidelity/list',
    keys: `INFORM_CPF_FIDELITY ${JOANA} Enter`,
    settings: { fidelity: { active: true } },
  },
  {
    path: '/customer/vip',
    keys: `F9 ${JOANA} Enter`,
    settings: { vip: { active: true } },
    keeps: /productQuantity: null → 1/,
  },
  { path: '/customer/search', keys: 'CONSULT_CUSTOMER Joana' },
  { path: '/customer/search', keys: `F9 ${JOANA} Enter`, settings: { pricelist: { active: true } } },
  {
    path: '/customer/last-purchases',
    keys: 'CONSULT_CUSTOMER Joana Enter Enter CUSTOMER_LAST_PURCHASES',
    // Whoever gives up does not want to see them any more.
    keeps: /^.(SceneSale.(saleStatus|interactiveMachine|productQuantity)|screen)/,
  },
  { path: `/v1/cnpj/${COMPANY}`, keys: `F9 ${COMPANY} Enter CREATE_CUSTOMER`, settings: ACCOUNTS },
  { path: '/cep', keys: 'CREATE_CUSTOMER Enter Enter Enter Enter Enter 01310100', settings: ACCOUNTS },
  { path: '/customer/create-or-update', keys: 'CREATE_CUSTOMER Rita !Confirmar', settings: ACCOUNTS },
  { path: '/customer/finance/list', keys: `CUSTOMER_BILL_PAYMENT ${JOANA} Enter`, settings: ACCOUNTS },
  {
    path: '/customer/finance/statement',
    keys: `CUSTOMER_BILL_PAYMENT ${JOANA} Enter REPRINT_SALE`,
    settings: ACCOUNTS,
    isOpen: true,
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

  // A card that answers too late for its sale is given back, and the operator hears of it.
  {
    path: CARD,
    keys: `${PAYMENT} #credit Enter`,
    keeps: /^.(HelperDialog|screen|stored.(payGo|quenvar_tef|tefReversal))/,
  },
  { path: '/customer/covenant', keys: `${PAYMENT} #covenant Enter ${JOANA} Enter`, settings: ACCOUNTS },
  { path: '/customer/covenant', keys: `${PAYMENT} #cashback Enter ${JOANA} Enter` },
  { path: '/customer/covenant', keys: `${PAYMENT} #named Enter ${JOANA} Enter` },
  { path: '/customerorder/reserve', keys: `${PAYMENT} #deposit 301 Enter`, settings: ORDERS },
  {
    path: '/customer/finance/pay',
    keys: `CUSTOMER_BILL_PAYMENT ${JOANA} Enter Enter 1000 Enter Enter`,
    settings: ACCOUNTS,
  },
  {
    path: '/relay/https://api.crescevendas.example/admin/api/v2/shops',
    keys: `${LINE} F1 ${JOANA} Enter Enter`,
    settings: { crescevendas: { active: true, ...DEMO_CRESCEVENDAS } },
  },
  {
    path: '/relay/https://api.mercafacil.example/v2.2/transaction/apply',
    keys: `F9 ${JOANA} Enter ${LINE} F1`,
    settings: { mercafacil: { active: true, ...DEMO_MERCAFACIL } },
    isOpen: true,
  },

  { path: '/fiscal/transmit', keys: `${PAYMENT} #cash Enter`, settings: COUPON, keeps: /^.stored.settings/ },
  // The customer gets his money, whatever the counter does by then.
  {
    path: '/fiscal/cancel',
    keys: `${PAYMENT} #cash Enter F4 Enter Enter`,
    settings: COUPON,
    keeps: /^.(HelperDialog|screen|stored.settings)/,
  },

  // Comandas, orders, stored sales
  {
    path: '/serviceorder/load',
    keys: 'LOAD_SERVICE_ORDER 12 Enter',
    settings: { serviceOrder: { active: true, posSale: true } },
    // Whoever typed the number hears that the order is not there.
    keeps: /^.(HelperDialog|screen)/,
  },
  { path: '/customerorder/list', keys: 'CUSTOMER_ORDER', settings: ORDERS },
  {
    path: '/customerorder/create',
    keys: 'CUSTOMER_ORDER 1 Rita Enter Enter Enter Enter Pernil !Abrir_encomenda',
    settings: ORDERS,
  },
  {
    path: '/customerorder/deposit',
    keys: 'CUSTOMER_ORDER 2 Enter 500 Enter Enter',
    settings: ORDERS,
  },
  {
    path: '/customerorder/cancel',
    keys: 'CUSTOMER_ORDER 4 engano !Cancelar_encomenda',
    settings: ORDERS,
  },
  { path: '/document/search', keys: 'START_SALE_RETURN', settings: RETURNS, before: sellElsewhere },
  { path: '/document/search', keys: 'START_SALE_RETURN 99', settings: RETURNS, before: sellElsewhere },
  { path: '/document/load', keys: 'START_SALE_RETURN Enter', settings: RETURNS, before: sellElsewhere },
  {
    path: '/send-email',
    keys: `${PAYMENT} #cash Enter INFORM_EMAIL ana@loja.example Enter`,
    settings: { printer: { active: true, askBeforePrinting: true } },
  },
  { path: '/synchronize*', keys: 'SYNCHRONIZE', keeps: /^.stored.(settings|loggedUser)/ },
  { path: '/presale/insert', keys: 'START_PRESALE 7 Enter', settings: { presale: { active: true } } },
  { path: '/presale/product/list', keys: 'START_PRESALE 7 Enter', settings: { presale: { active: true } } },
  {
    path: '/presale/update',
    keys: `START_PRESALE 7 Enter ${LINE} SAVE_PRESALE`,
    settings: { presale: { active: true } },
    keeps: /productQuantity: null → 1/,
  },
  {
    path: '/presale/delivery/identificator',
    keys: 'MANAGE_PRESALE_DELIVERY START_PRESALE Joana Enter !Confirmar',
    settings: { presale: { active: true }, delivery: { active: true } },
  },
  { path: '/presale/list', keys: 'MANAGE_PRESALE_DEFAULT', settings: { presale: { active: true } }, isOpen: true },
]

/** The veil goes with its request; the rest is the browser's and the clock's. */
const BESIDE = new Set([
  ...['HelperLoading', 'loading', 'loadingText', 'loadingIcon', 'lastSceneSaleState', 'clockOffset', 'lastSignal'],
  ...['preSaleCounterDefault', 'secretKey'],
])

/** Asks the question and holds its answer back, or its refusal. */
async function ask({ path, keys, settings, before }: Question, isRefused = false) {
  // Started for each row, but only the `SCALE` rows get it into their settings. The hook closes it
  // even when the test fails, which frees its port.
  const scale = startScale({ onDemand: true })
  onTestFinished(() => scale.close())
  // Keeps the weight back until `answer` puts one on the scale.
  scale.fallSilent()
  const balance = { active: true, port: scale.path, velocity: 9600, protocol: 'demand' } as const
  const checkout = await openCheckout(path === SCALE ? { ...settings, balance } : settings)
  const { operate, hit, look, portal, card, settle, rest, getState } = checkout
  await before?.(checkout)
  // For "101 Enter" this is "Enter", and "101 " is typed beforehand. For a single word such as
  // "lat" nothing is left to type first.
  const [last = ''] = keys.match(/\S+$/) ?? []
  await operate(keys.slice(0, -last.length))
  let answer = () => {}
  // The promise runs its function at once, so `answer` is already the real resolver when the lines
  // below hand it on.
  const until = new Promise<void>(resolve => {
    answer = resolve
  })
  // Only requests that contain "CRT" are counted, so the other messages to the card client do not
  // look like a second charge.
  const isCharge = (request: string) => request.includes('CRT')
  const countCalls = async () => {
    // The scale may be asked over and over while it is silent, so its count stops at 1. For these
    // rows the keys before the last must therefore not ask the scale, or the wait for a higher
    // count could not end.
    if (path === SCALE) return Math.min(1, scale.countRequests())
    return (path === CARD ? card.calls().filter(isCharge) : await portal.calls(path)).length
  }
  // Earlier keys may have called the same path already. Everything later is measured against this
  // number.
  const asked = await countCalls()
  // The answer has to be held back before the last key goes down, or it could arrive at once. The
  // Portal holds or refuses every repetition too, so a second request does not slip through. Where
  // nothing is refused, spreading `false` adds no field.
  if (path === CARD) card.next({ until, ...(isRefused && { message: 'Negada' }) })
  else await portal.script({ path, until, times: Number.POSITIVE_INFINITY, ...(isRefused && { status: 500 }) })
  await hit(last)
  // Waits until the request has really gone out. Without this a test could go on before there is
  // an answer that can be late.
  await expect.poll(countCalls).toBeGreaterThan(asked)
  /** The screen, the storage, the stored sales and what the customers paid by card. */
  const see = async () =>
    new Map([...look(BESIDE), ['stored sales', String(await db.document.count())], ['charged', String(card.charged())]])
  // `isHeld` is a value read once, here, while the answer is still pending. It does not follow the
  // state afterwards.
  return {
    ...checkout,
    see,
    /** Under the veil, and while the sale is busy, no key counts; but Escape leaves the scale. */
    isHeld: areKeysKept(getState) || isSaleBusy(getState, ['CANCEL']) || getState().HelperLoading.show,
    last,
    letAnswer: answer,
    // Lets the answer come, waits until the checkout is quiet and then takes the picture. `calls`
    // counts from before the last key, so a question asked once gives 1.
    async answer() {
      answer()
      scale.put(1250)
      // It counts once it has stood still.
      if (path === SCALE) for (let reading = 0; reading < 3; reading += 1) await rest()
      await rest()
      await settle()
      // One that goes on behind its test would write into the next one's database and settings.
      await expect.poll(() => Object.values(getState().HelperSynchronizer)).not.toContain(true)
      await rest()
      return { seen: await see(), calls: (await countCalls()) - asked }
    },
  }
}

const NAME = '$path after $keys'

// Asks in one sale, replaces that sale by another and only then lets the answer come. The pictures
// before and after it may differ only in what the row's `keeps` allows.
test.each(QUESTIONS)(`${NAME}: a late answer changes nothing in the next sale`, async question => {
  const { dispatch, fill, rest, see, answer } = await ask(question)
  // The sale that asked is dropped first. The next one gets a line, so that an answer meant for
  // the old sale has something here that it could spoil.
  await dispatch(resetSaleState())
  await fill({ productList: [makeLine()] })
  await rest()
  // Taken after the rest, so that what the new line itself sets off is not blamed on the answer.
  const before = await see()
  const { seen } = await answer()
  // `compare` gives one text for each difference. A `keeps` must not carry the `g` flag, because
  // `test` would then remember its position from one text to the next.
  expect(compare(before, seen).filter(text => !question.keeps?.test(text))).toEqual([])
})

/** What each answer does when nobody presses anything. */
const undisturbed = new Map<Question, Awaited<ReturnType<Awaited<ReturnType<typeof ask>>['answer']>>>()

// The counterpart of the test before: if an answer changed nothing even here, its silence in the
// next sale would prove nothing. It also records the usual outcome, which the next test needs, so
// it has to run first.
test.each(QUESTIONS)(`${NAME}: an answer that is waited for counts`, async question => {
  const { see, answer } = await ask(question)
  const before = await see()
  const usual = await answer()
  // Stored before the check, so a row that fails here can still be compared in the next test.
  undisturbed.set(question, usual)
  expect(compare(before, usual.seen)).not.toEqual([])
})

const HIDDEN = QUESTIONS.filter(({ isOpen }) => !isOpen)
// Takes one of two ways. Where the keys are held, impatient ones must have no effect at all. Where
// they are not, the operator gives up, pays the sale and begins another, and the answer must leave
// that one alone.
test.each(HIDDEN)(`${NAME}: the same key and Escape wait for it, or the sale is paid without it`, async question => {
  const { isHeld, last, sale, hit, operate, rest, see, answer } = await ask(question)
  // Out of impatience: a hand that types on is meant.
  await rest()
  // Held keys get the same key again and two Escapes. Otherwise Escape leaves the question, and
  // the sale is paid in cash; a product is entered first if there is none, since an empty sale has
  // nothing to pay.
  await hit(isHeld ? `${last} Escape Escape` : 'Escape Escape')
  // The next customer's second product waits for its price.
  if (!isHeld) await operate(`${sale().productList.length > 0 ? '' : LINE} F1 #cash Enter ${LINE} 104 Enter`)
  await rest()
  const before = await see()
  const { seen, calls } = await answer()
  // With held keys the result must equal the undisturbed run, in its number of calls too, so a
  // second press must not ask twice. Otherwise the picture before the answer is the measure, and
  // the calls are compared with themselves, which leaves their number open.
  const usual = isHeld ? undisturbed.get(question) : { seen: before, calls }
  if (!usual) throw new Error('This row needs the one before it: "an answer that is waited for counts".')
  const differences = compare(usual.seen, seen).filter(text => !question.keeps?.test(text))
  expect({ differences, calls }).toEqual({ differences: [], calls: usual.calls })
})

// Here the Portal answers with status 500 and the card with a refusal, while keys are already
// waiting. What matters is only that the counter ends up hearing keys again, not which screen it
// shows.
test.each(QUESTIONS)(
  `${NAME}: refused while a hand types on, it leaves a counter that still hears keys`,
  async question => {
    const { getState, hit, rest, letAnswer } = await ask(question, true)
    await hit('Enter Enter 10000 Enter')
    // Unlike `answer`, this puts no weight on the scale, so in the `SCALE` rows the scale simply
    // stays silent.
    letAnswer()
    await rest()
    // A function, unlike the `isHeld` that `ask` returns, because it has to be read anew after
    // each key.
    const isHeld = () => areKeysKept(getState) || isSaleBusy(getState)
    // What is asked is read first, and answered: once more, then no more.
    for (const key of ['Enter', 'Escape', 'Enter', 'Escape']) {
      // Stops as soon as keys count again, so that no key is pressed into a counter that is
      // already free. At most four are pressed.
      if (!isHeld()) break
      await rest()
      await rest()
      await hit(key)
    }
    await expect.poll(isHeld).toBe(false)
  },
)

test.each([
  { lacks: 'can_edit_product_on_sale', keys: ['k'] },
  { lacks: 'can_apply_discount_item', keys: ['F5', 'Enter', ...'100', 'Enter'] },
])('a login typed behind a slow entry and $keys is heard whole', async ({ lacks, keys }) => {
  const { dispatch, getState, operate, press } = await openCheckout({ hotkey: { EDIT_PRODUCT: 75 } })
  // Takes one right away from the logged user, so that the keys of this row lead to the question
  // for a supervisor.
  storage.setItem('loggedUser', JSON.stringify({ ...getLoggedUser(), [lacks]: 0 }))
  await operate(LINE)
  // Keeps the sale busy for a second and is not awaited. The nine keys of the first row are 80 ms
  // apart and so can all be typed within it; the fourteen of the second row reach beyond it.
  void dispatch(runSaleCommand(() => sleep(1000)))
  for (const key of [...keys, ...'sup', 'Enter', ...'9999']) {
    void press(key)
    // Faster, the prompt takes it for a badge that is read, and sends itself.
    await sleep(80)
  }
  // A key that was lost, or that went elsewhere, would leave one of the two texts shorter.
  await expect.poll(() => getState().HelperAskPermission).toMatchObject({ login: 'sup', password: '9999' })
})

test.each(['Enter', '!Confirmar'])(
  'a login typed right behind %s is heard whole, and nobody reads it',
  async answer => {
    const { dispatch, getState, press, hit, rest } = await openCheckout()
    // The promise is fulfilled only when the permission is given. The login is typed here but
    // never sent, so the command is still running while the keys arrive.
    const ask: AppThunk<Promise<void>> = dispatch =>
      new Promise(accept => {
        const callSupervisor = () => dispatch(askPermission('*', () => accept()))
        dispatch(dialogConfirm('Cartão diferente da forma de pagamento', null, callSupervisor))
      })
    // The dialog comes after half a second, and 101 is typed before that. Those digits belong to
    // the time before the question and must not end up in the login.
    void dispatch(runSaleCommand(dispatch => sleep(500).then(() => dispatch(ask))))
    for (const key of '101') void press(key)
    await expect.poll(() => getState().HelperDialog.dialogs).toHaveLength(1)
    await rest()
    await rest()
    await hit(answer)
    for (const key of [...'sup', 'Enter', ...'9999']) {
      void press(key)
      // Faster, the prompt takes it for a badge that is read, and sends itself.
      await sleep(80)
    }
    await expect.poll(() => getState().HelperAskPermission).toMatchObject({ login: 'sup', password: '9999' })
  },
)

test('behind the number of a sale to return, Enter is for its goods, however slow the Portal finds them', async () => {
  const checkout = await openCheckout(RETURNS)
  const { operate, press, portal, sale } = checkout
  await sellElsewhere(checkout)
  await operate('START_SALE_RETURN')
  // Slowed down only after the return has been opened. With 50 ms between keys, the second Enter
  // comes well before the answer to the first, due after 150 ms, and has to wait for the goods.
  await portal.script({ path: '/document/*', delayMs: 150, times: Number.POSITIVE_INFINITY })
  for (const key of [...'12', 'Enter', 'Enter']) {
    void press(key)
    await sleep(50)
  }
  await expect.poll(() => sale()).toMatchObject({ totalFinal: 4.5, interactiveError: '' })
})

test.each([
  { enter: [], delayMs: 0 },
  { enter: [], delayMs: 300 },
  { enter: ['Enter'], delayMs: 300 },
])('behind a CEP and $enter the next text is the house number, after $delayMs ms too', async ({ enter, delayMs }) => {
  const { operate, press, portal } = await openCheckout(ACCOUNTS)
  await operate('CREATE_CUSTOMER Rita Enter Enter Enter Enter Enter')
  await portal.script({ path: '/cep', delayMs })
  // The last digit of the CEP is enough to ask for the address. At 300 ms the first digits of 1500
  // are typed before it arrives, and they must go neither into the CEP nor be lost.
  for (const key of [...'01310100', ...enter, ...'1500', 'Enter', '7']) {
    void press(key)
    await sleep(100)
  }
  // A field that is not there yet gives undefined instead of an error, so the poll can go on
  // trying.
  const read = () =>
    ['cep', 'address', 'addressnumber', 'addresscomplement'].map(
      name => document.querySelector<HTMLInputElement>(`[name=${name}]`)?.value,
    )
  await expect.poll(read).toEqual(['01310-100', 'Avenida Paulista', '1500', '7'])
})

// With a key every 150 ms, an answer after 300 ms comes about two keys late. One after 2000 ms
// comes about thirteen keys late, which is as long as the whole walk.
describe.each([0, 300, 2000])("who walks through the customer's form with Enter, the Portal %i ms away,", delayMs => {
  // Thirteen Enters lead through the form. The tests add more behind them to see where the surplus
  // goes.
  const walk = Array<string>(13).fill('Enter')
  async function typeOn({ press }: Checkout, keys: readonly string[]) {
    for (const key of keys) {
      // Not awaited: the hand does not wait for the checkout to deal with a key before it types
      // the next.
      void press(key)
      await sleep(150)
    }
  }

  /** A sale for which a company has to confirm its record at the payment. */
  async function openCompanySale() {
    // 1200 pieces of product 103 come to 12,000, so one costs 10. `slowDown` is left to the test,
    // so that the preparation itself runs at full speed.
    const checkout = await openCheckout(ACCOUNTS)
    await checkout.operate(`F9 ${COMPANY} Enter 1200*103 Enter`)
    const slowDown = () => checkout.portal.script({ path: '*', delayMs, times: Number.POSITIVE_INFINITY })
    return { ...checkout, slowDown }
  }

  test('has not paid the sale in cash with one Enter too many, and pays it after a look', async () => {
    const checkout = await openCompanySale()
    const { operate, sale, rest, settle, slowDown } = checkout
    await operate('F1')
    await slowDown()
    // Three Enters more than the form takes. They must not choose a way to pay and confirm it.
    await typeOn(checkout, [...walk, 'Enter', 'Enter', 'Enter'])
    await settle()
    expect(sale().saleStatus).toBe('STATUS_WAITING_PAYMENT_METHOD')
    await rest()
    // After a rest the same keys are meant, and now they pay the full 12,000.
    await operate('ArrowRight Enter Enter')
    expect(await db.documentpayment.toArray()).toMatchObject([{ total_payment: 12_000 }])
  })

  test('has not paid it either where he did not wait for the form', async () => {
    const checkout = await openCompanySale()
    await checkout.slowDown()
    // F1 belongs to the same run of keys, so the Enters start before the form is known to be open.
    await typeOn(checkout, ['F1', ...walk, 'Enter', 'Enter', 'Enter'])
    await checkout.settle()
    await checkout.rest()
    expect([checkout.sale().paymentList, await db.documentpayment.count()]).toEqual([[], 0])
  })

  test('chooses how to pay right behind an Escape', async () => {
    const checkout = await openCheckout()
    await checkout.operate(PAYMENT)
    // Puts the checkout straight into the form that is opened on the way to a payment, without
    // walking there.
    await checkout.fill({ saleStatus: 'STATUS_CREATING_CUSTOMER', createCustomerModalReason: 'payment' })
    await checkout.settle()
    await checkout.portal.script({ path: '*', delayMs, times: Number.POSITIVE_INFINITY })
    // The Escape leaves the form, and the Enter behind it has to choose the payment method, which
    // brings up the question for the amount.
    await typeOn(checkout, ['Enter', 'Escape', 'Enter'])
    await checkout.settle()
    expect(checkout.sale().saleStatus).toBe('STATUS_WAITING_PAYMENT_VALUE')
  })

  test('sells what he types on behind it, and is paid for it', async () => {
    const checkout = await openCheckout(ACCOUNTS)
    await checkout.operate('CREATE_CUSTOMER Rita')
    await checkout.portal.script({ path: '*', delayMs, times: Number.POSITIVE_INFINITY })
    // After the walk come the product, F1 and the payment, all without a pause. The stored 4.50
    // shows that none of them was lost on the form.
    await typeOn(checkout, [...walk, ...'101', 'Enter', 'F1', 'ArrowRight', 'Enter', 'Enter'])
    await expect.poll(() => db.documentpayment.toArray()).toMatchObject([{ total_payment: 4.5 }])
  })
})

/** What a hand types that knows the way by heart, while each answer takes 0.3 s. */
async function typeAhead({ press, portal }: Checkout, ...keys: string[]) {
  // Applies to every path, so callers first bring the checkout to the point where the typing
  // begins.
  await portal.script({ path: '*', delayMs: 300, times: Number.POSITIVE_INFINITY })
  for (const key of keys) {
    void press(key)
    await sleep(100)
  }
}

test('what was to pay the rest, typed behind a voucher that is refused, pays nothing', async () => {
  const checkout = await openCheckout()
  await checkout.operate(`${PAYMENT} #exchange`)
  // The voucher is asked for at the first Enter. ArrowUp and the Enters follow within about 300
  // ms, so they are typed before the refusal is known.
  await typeAhead(checkout, ...'12', 'Enter', 'ArrowUp', 'Enter', 'Enter')
  await expect.poll(() => checkout.sale().interactiveError).toMatch('Documento não encontrado')
  // Leaves time for the waiting keys to take effect, so that the empty result does not merely come
  // too early.
  await sleep(700)
  expect([checkout.sale().paymentList, await db.document.count()]).toEqual([[], 0])
})

test('a company that has just been registered is looked up no second time', async () => {
  const { operate, portal, sale } = await openCheckout(ACCOUNTS)
  await portal.records('customer', [{ idcustomer: 'padaria-sol', cpfcnpj: '' }])
  await operate(`F9 ${COMPANY} Enter CREATE_CUSTOMER !Confirmar`)
  expect(sale().saleStatus).toBe('STATUS_WAITING_PRODUCT')
  // One call in the whole run: the one that fills the form. Going on with the sale after saving
  // must not ask again.
  expect(await portal.calls(`/v1/cnpj/${COMPANY}`)).toHaveLength(1)
})

test("what is scanned while a sale is put aside is the next customer's", async () => {
  const checkout = await openCheckout({ waitsale: { active: true } })
  await checkout.operate(LINE)
  await typeAhead(checkout, 'F11', ...'101', 'Enter')
  await expect.poll(() => checkout.sale()).toMatchObject({ selectedPreSale: null, productList: [{ quantity: 1 }] })
})

test("behind the address for the coupon comes the next customer's product", async () => {
  const checkout = await openCheckout({ printer: { active: true, askBeforePrinting: true } })
  await checkout.operate(`${PAYMENT} #cash Enter INFORM_EMAIL ana@loja.example`)
  // The Enter sends the address. 101 is typed while that is under way and has to begin the next
  // sale instead of ending up in the text.
  await typeAhead(checkout, 'Enter', ...'101', 'Enter')
  await expect.poll(() => checkout.sale().productList).toMatchObject([{ quantity: 1 }])
})

test('F4 at the question for the CPF is about the open sale, not the last one', async () => {
  const { operate, sale } = await openCheckout({ general: { autoAskCustumerCpfCnpj: true } })
  await operate(`${LINE} F1 F4`)
  expect(sale().saleStatus).toBe('STATUS_CONFIRMING_CURRENT_SALE_CANCELATION')
  // The cancellation is confirmed this time, again from a question for the CPF. With the sale
  // gone, the same F4 below looks for a finished document instead.
  await operate('Escape F9 F4 Enter')
  expect(sale().productList).toEqual([])
  await operate('F9 F4')
  expect(sale().saleStatus).toBe('STATUS_SEARCHING_DOCUMENT_CANCELATION')
})

test.each([SALEMODEL_TRADITIONAL, SALEMODEL_CATEGORIZED] as const)(
  'what is typed and scanned while the scale weighs is not given away: %s',
  async saleModel => {
    const scale = startScale({ onDemand: true })
    onTestFinished(() => scale.close())
    scale.put(500)
    const { press, scan, sale } = await openCheckout({
      general: { saleModel },
      balance: { active: true, port: scale.path, velocity: 9600, protocol: 'demand' },
    })
    // Only the 45 needs the scale. The 101 is typed behind it and the barcode scanned after that,
    // possibly before the weight is known.
    for (const key of [...'45', 'Enter', ...'101', 'Enter']) {
      void press(key)
      await sleep(45)
    }
    await scan('7891000000304')
    const readLines = () => sale().productList.map(({ quantity, product_name }) => `${quantity} ${product_name}`)
    // The weighed cheese stays first although its answer may come last, and 500 on the scale gives
    // 0.5. Comparing the whole list also rules out lines that are doubled or missing.
    await expect.poll(readLines).toEqual(['0.5 QUEIJO PRATO', '1 REFRIGERANTE LATA', '1 ARROZ 5KG'])
  },
)

test('a product typed behind a label that the scale contradicts is told as lost, and no login', async () => {
  const scale = startScale({ onDemand: true })
  onTestFinished(() => scale.close())
  scale.put(800)
  const { getState, press, scan, rest } = await openCheckout({
    general: { enableBalanceLabelWeightCheck: true },
    balance: { active: true, port: scale.path, velocity: 9600, protocol: 'demand' },
  })
  // Without this right the contradiction between label and scale calls for a supervisor, and that
  // opens the prompt.
  storage.setItem('loggedUser', JSON.stringify({ ...getLoggedUser(), can_release_security_balance: 0 }))
  await scan('2000045005006')
  for (const key of [...'101', 'Enter']) {
    void press(key)
    await sleep(45)
  }
  await expect.poll(() => getState().HelperAskPermission.visible).toBe(true)
  await rest()
  // The keys for 101 were typed before the prompt was there, so its login has to be empty.
  expect(getState().HelperAskPermission.login).toBe('')
})
