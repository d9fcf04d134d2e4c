// @vitest-environment jsdom

import { createElement } from 'react'
import { createRoot } from 'react-dom/client'
import { ToastContainer } from 'react-toastify'
import { beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { db } from '@/helper/Database/database'
import { sleep } from '@/helper/Function/sleep'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { setFinalizingSale } from '@/payment/records/finalizingFlag'
import { editLineQuantity } from '@/sale/engine/line/changeQuantity'
import { makePayment, type TestSaleOptions } from '@/sale/engine/openTestSale'
import { setSaleSeller } from '@/sale/engine/seller'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { restoreSavedSale } from '@/sale/screen/restoreSavedSale'
import { defineSaleMemory } from '@/sale/state/saleMemory'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { getTefPending } from '@/tef/tefPending'
import type { UserRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import * as is from '@/type/sale'
import { startCardTerminal } from '../../../../standins/card'
import { choosePaymentMethod } from './choosePaymentMethod'
import { handleSaleKeyPress } from './handleSaleKeyPress'
import { openKeyboard } from './keyboardFixture'

/**
 * The expectations below are reckoned from these prices: rice alone makes 10, rice with one soda
 * 14.5, and the soda alone 4.5, once the sale that held the rice was reset.
 */
const RICE = '7891000000304' // 10,00
const SODA = '7891000000106' // 4,50
const CRATE = '17891000000103' // 12 of them
/**
 * Positions in METHODS, which are also each method's sequence. One ArrowRight from CASH must land
 * on CREDIT, so reordering the list breaks the tests that choose by key.
 */
const [CASH, CREDIT, PIX, MACHINE] = [0, 1, 2, 3]
/**
 * Each method brings one peculiarity a test leans on: cash may be overpaid, credit runs over the
 * card terminal, Pix takes 10 % off (10 becomes 9), and the machine asks for an NSU before its
 * payment is stored.
 */
const METHODS = [
  { idpaymentmethod: 'cash', name: 'Dinheiro', type: 'cash', allowchange: 1 },
  { idpaymentmethod: 'credit', name: 'Crédito', type: 'credit-card', tefmodel: 'paygo' },
  { idpaymentmethod: 'pix', name: 'Pix', type: 'pix', discountpercentage: 10 },
  { idpaymentmethod: 'machine', name: 'Maquininha', type: 'credit-card', requirensu: 1 },
].map((method, sequence) => ({ ...method, sequence, active: 1 as const }))

// Notices are read as text of document.body, so the toast container has to be mounted before the
// first test. It stays mounted for the whole run, and a toast of an earlier test may still be
// there. Tests that count notices therefore compare with a count taken beforehand.
beforeAll(() => {
  window.history.pushState(null, '', '/Sale')
  createRoot(document.body).render(createElement(ToastContainer))
})

/** A counter with a card machine, and rice in its sale. */
async function openSale({ settings, operator }: TestSaleOptions = {}) {
  // The terminal belongs to one test, so card.charged() starts afresh each time. It is closed
  // through onTestFinished, which also runs when an expectation fails.
  const card = await startCardTerminal()
  onTestFinished(() => card.close())
  const tef = card.settings('paygo') as SettingsPatch['tef']
  // The test's own settings are spread last and only one level deep: a test that passes a group
  // such as fiscal or tef replaces that whole group instead of adding to it.
  const counter = await openKeyboard({
    settings: { fiscal: { active: false }, printer: { active: false }, tef, ...settings },
    operator,
  })
  await db.paymentmethod.bulkAdd(METHODS)
  const { dispatch, type, sale } = counter
  // Waiting for the line matters, because what follows starts from a sale of exactly one rice,
  // total 10. A command held by a test must not overtake this first entry.
  await counter.scan(RICE)
  await expect.poll(counter.lines).toHaveLength(1)
  return {
    ...counter,
    card,
    async pay(method: number, digits = '') {
      // F1 leads from the products to the payment. For a second part the sale already stands at
      // the payment, so the key is left out there.
      if (sale().saleStatus === is.STATUS_WAITING_PRODUCT) await type(['F1'])
      await dispatch(choosePaymentMethod(method))
      // A method that first shows a summary of its discount would stop here. The helper steps over
      // that by setting the status itself, so the digits below reach the amount.
      if (sale().saleStatus === is.STATUS_SHOWING_PROMOTION_SUMARY) {
        dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PAYMENT_VALUE }))
      }
      // Digits are cents unless a setting says otherwise: '400' pays 4.00. With no digits the bare
      // Enter takes the amount that is offered, which is all that remains.
      await type([...digits, 'Enter'])
    },
    /** A command that lasts until the answered function is called, as an entry does while the Portal is slow. */
    hold(end: AppThunk<unknown> = updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }), locks = false) {
      // The resolver is lifted out of the promise so that the test decides when the command may
      // end. Until then the command stays unfinished, and keys pressed meanwhile meet a busy sale.
      let release = () => {}
      const released = new Promise<void>(resolve => {
        release = resolve
      })
      // The command starts at once, not at the release. The end is dispatched through inner,
      // inside the same command, so the state it sets is there before the command counts as
      // finished and before waiting keys get their turn.
      const ended = dispatch(runSaleCommand(inner => released.then(() => inner(end)), { locks }))
      // Awaiting the returned function waits for the whole command, its end included, and not just
      // for the signal. It does not promise that the keys that waited have acted by then, which is
      // why callers poll or sleep afterwards.
      return () => {
        release()
        return ended
      }
    },
    /** At the pace of a hand, without waiting for what the keys do. */
    async typeAhead(keys: readonly string[]) {
      for (const key of keys) {
        // The promise is dropped on purpose: awaiting a key that waits for a held command would
        // hang, since the release comes only after typeAhead returns.
        void counter.press(key)
        // Keys 50 ms apart count as one run of typing. The tests make a rest by sleeping 700 ms or
        // more between two runs.
        await sleep(50)
      }
    },
  }
}

describe('the gate', () => {
  // Credit pays 4 and cash is chosen for the other 6. The first Enter completes the sale, and the
  // three keys behind it fall into the storing. Had one of them cancelled, there would be fewer
  // than two stored payments or less than 4 on the card.
  test('no key gives a card back while its sale is being stored', async () => {
    const { pay, rush, dispatch, card, sale } = await openSale()
    await pay(CREDIT, '400')
    await dispatch(choosePaymentMethod(CASH))
    await rush('Enter', 'Escape', 'F3', 'Enter')
    expect(await db.documentpayment.count()).toBe(2)
    expect(card.charged()).toBe(4)
    expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, productList: [] })
  })

  test('while a part is being paid, the hand goes on to the way to pay the rest', async () => {
    const { hold, type, typeAhead, sale } = await openSale()
    await type(['F1'])
    // The held command locks and ends at the choice of a method, as paying a part does. ArrowRight
    // and Enter are pressed before that choice is on the screen, yet must act on it: index 0 moves
    // to 1, and Enter opens the amount for CREDIT.
    const release = hold(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD }), true)
    await typeAhead(['ArrowRight', 'Enter'])
    await release()
    await expect
      .poll(sale)
      .toMatchObject({ selectedPaymentMethodIndex: CREDIT, saleStatus: is.STATUS_WAITING_PAYMENT_VALUE })
  })

  // A row without next expects the sale to stay at the choice of a method, meaning the Enter was
  // dropped. In the first row the Enter is kept, chooses the method and so reaches the amount.
  test.each([
    {
      name: 'a part is paid in cash waits for the rest, and chooses how to pay it',
      next: is.STATUS_WAITING_PAYMENT_VALUE,
    },
    { name: 'the sale is being stored answers nothing that comes after', isStoring: true },
    {
      name: 'a card is charged answers nothing that comes after',
      during: is.STATUS_WAITING_PAYMENT_PROCESSING as is.SaleStatus,
    },
  ])('one Enter while $name', async ({ during, isStoring = false, next = is.STATUS_WAITING_PAYMENT_METHOD }) => {
    const { hold, type, typeAhead, fill, sale } = await openSale()
    await type(['F1'])
    // Set before the command is held, so that the Enter is pressed while the status says a card is
    // being charged.
    if (during) await fill({ saleStatus: during })
    const release = hold(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD }), true)
    setFinalizingSale(isStoring)
    // The flag lives outside the sale's state, so a new sale would not clear it. Lowering it here
    // as well keeps a failed test from blocking the next ones.
    onTestFinished(() => setFinalizingSale(false))
    await typeAhead(['Enter'])
    // Lowered before the release on purpose. By the time a waiting key could act nothing is being
    // stored any more, so the Enter must have been judged by the moment it was pressed.
    setFinalizingSale(false)
    await release()
    await sleep(100) // so long a key that waited has to act
    await expect.poll(() => sale().saleStatus).toBe(next)
  })

  // Each inner array of hands is one run of typing, with a rest before the next. An empty first
  // run puts the rest before the first key. Two Enters in one run choose cash and pay all 10, so
  // the sale ends with an empty payment list. Split by a rest, the second is dropped and the
  // amount stays open. Behind digits it counts even so: '4000' less one digit is '400', which pays
  // 4 and leaves 6.
  test.each([
    { name: 'two Enters typed on by heart pay', hands: [['Enter', 'Enter']], next: is.STATUS_WAITING_PRODUCT },
    {
      name: 'two after a rest are impatience',
      hands: [[], ['Enter', 'Enter']],
      next: is.STATUS_WAITING_PAYMENT_METHOD,
    },
    { name: 'a second one after a rest is, too', hands: [['Enter'], ['Enter']], next: is.STATUS_WAITING_PAYMENT_VALUE },
    {
      name: 'an amount keeps its Enter after a rest',
      hands: [['Enter', ...'400'], ['Enter']],
      next: is.STATUS_WAITING_PAYMENT_METHOD,
      paid: [4],
    },
    {
      name: 'so does one that was mended',
      hands: [['Enter', ...'4000', 'Backspace'], ['Enter']],
      next: is.STATUS_WAITING_PAYMENT_METHOD,
      paid: [4],
    },
  ])('under the veil $name', async ({ hands, next, paid = [] }) => {
    const { hold, type, typeAhead, dispatch, sale } = await openSale()
    await type(['F1'])
    // Unlike the tests of the gate above, this command does not lock; what sorts the keys here is
    // the veil together with the rests between them.
    const release = hold(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PAYMENT_METHOD }))
    dispatch(setLoading(true))
    for (const [index, keys] of hands.entries()) {
      // The rest stands between runs only, so a first run that has keys begins straight after the
      // veil is drawn.
      if (index > 0) await sleep(700)
      await typeAhead(keys)
    }
    // The veil goes before the command ends, so the keys are sorted by what was on the screen when
    // they were pressed, not when they get to act.
    dispatch(setLoading(false))
    await release()
    await sleep(100) // so long a key that waited has to act
    await expect.poll(() => sale().saleStatus).toBe(next)
    expect(sale().paymentList.map(({ value }) => value)).toEqual(paid)
  })

  test('nothing is paid while a card is being given back', async () => {
    const { pay, rush, card, sale } = await openSale()
    await pay(CREDIT, '400')
    await rush('F3', 'Enter', 'Escape', 'Enter', 'Enter')
    await expect.poll(() => sale().paymentList).toEqual([])
    // Three places could still hold the payment of 4 and each must be empty: the terminal's
    // balance, the stored documents, and the TEF transaction that waits for its confirmation.
    expect([card.charged(), await db.document.count(), getTefPending()]).toEqual([0, 0, null])
  })

  // F5 and Enter open the discount of the line, and '900' would take 9.00 off a rice of 10. While
  // the entry is held the status has not moved; after the release the operator's missing right
  // brings up the permission dialog, and the line still has no discount.
  test('a discount typed behind a slow entry waits for it, and for the supervisor', async () => {
    const { hold, typeAhead, permission, sale } = await openSale({ operator: { can_apply_discount_item: 0 } })
    const release = hold()
    await typeAhead(['F5', 'Enter', ...'900', 'Enter'])
    expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
    await release()
    await expect.poll(() => permission().visible).toBe(true)
    expect(sale().productList[0]?.total_discount).toBe(0)
  })

  // An undefined end makes hold fall back to its default, a plain return to the products, and the
  // rice stays. The second row empties the sale instead, so only the soda is expected.
  test.each([
    { name: 'an entry', locks: false, end: undefined, lines: ['10', '4.5'] },
    { name: 'the end of the last sale', locks: true, end: resetSaleState(), lines: ['4.5'] },
  ])('the code of the next product outlasts $name', async ({ locks, end, lines }) => {
    const { hold, typeAhead, sale } = await openSale()
    const release = hold(end, locks)
    // The code 101 is cut in two: '10' is typed while the command runs and '1' after it. Were the
    // first part lost or wiped by the reset, '1' alone would be looked up and no soda would come.
    await typeAhead([...'10'])
    await release()
    await typeAhead(['1', 'Enter'])
    await expect.poll(() => sale().productList.map(line => String(line.price))).toEqual(lines)
  })

  // The rest of 700 ms before the first key must make no difference: these keys start a new sale,
  // they are not impatience with the old one.
  test.each([0, 700])(
    'the next customer has paid by heart before the last sale has ended, begun after %i ms',
    async rest => {
      const { hold, typeAhead } = await openSale()
      const release = hold(resetSaleState(), true)
      await sleep(rest)
      await typeAhead([...'101', 'Enter', 'F1', 'Enter', 'Enter'])
      await release()
      // Matching an array also checks its length. One payment of 4.5 means that the rice of the
      // reset sale was not paid along with it, and that the two Enters paid just once.
      await expect.poll(() => db.documentpayment.toArray()).toMatchObject([{ total_payment: 4.5 }])
    },
  )

  // The two Enters at the start belong to no question and must vanish. From F9 on, the keys make
  // sense for the next customer: his CPF and his soda both have to land in the sale that begins
  // after the reset, none in the one that ends.
  test('what is typed at the card machine for the next customer is all for him, impatience is for nobody', async () => {
    const { hold, typeAhead, fill, sale } = await openSale()
    await fill({ saleStatus: is.STATUS_WAITING_PAYMENT_PROCESSING })
    const release = hold(resetSaleState(), true)
    await typeAhead(['Enter', 'Enter', 'F9', ...'24815360294', 'Enter', ...'101', 'Enter'])
    await release()
    await expect.poll(sale).toMatchObject({ customerCpfCnpj: '248.153.602-94', totalFinal: 4.5 })
  })

  // The counterpart to the rows with a veil: here the command is held without one, so a rest
  // before the two Enters does not turn them into impatience. They choose cash and pay 10.
  test('who rests before the money is counted pays all the same, and once', async () => {
    const { hold, typeAhead } = await openSale()
    const release = hold()
    await typeAhead(['F1'])
    await sleep(700)
    await typeAhead(['Enter', 'Enter'])
    await release()
    await expect.poll(() => db.documentpayment.toArray()).toMatchObject([{ total_payment: 10 }])
  })

  // With this setting F1 first asks for the CPF. The Escape typed behind it has to wait for that
  // question and close it, which leads on to the choice of a method. Acting too early, it would
  // leave the question open.
  test('who pays while a plate still comes to rest leaves the question for the CPF', async () => {
    const { hold, typeAhead, sale } = await openSale({ settings: { general: { autoAskCustumerCpfCnpj: true } } })
    const release = hold()
    await typeAhead(['F1', 'Escape'])
    await sleep(1000)
    await release()
    await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_METHOD)
  })

  // The code and its Enter were meant for the products, but the command ends in the question
  // whether to cancel. Neither may the Enter confirm that, nor may the soda be added behind it:
  // the total stays 10.
  test('what waited answers no question that came meanwhile', async () => {
    const { hold, typeAhead, sale } = await openSale()
    const release = hold(updateSaleReducer({ saleStatus: is.STATUS_CONFIRMING_CURRENT_SALE_CANCELATION }))
    await typeAhead([...'101', 'Enter'])
    await release()
    await sleep(50)
    expect(sale()).toMatchObject({ saleStatus: is.STATUS_CONFIRMING_CURRENT_SALE_CANCELATION, totalFinal: 10 })
  })

  describe('behind a product without stock, while the Portal takes its time,', () => {
    const STOCK = { settings: { stock: { active: true, preventOutOfStockSale: true } } }
    const countRefusals = () =>
      document.body.textContent.match(/ARROZ 5KG: Produto sem estoque suficiente para a venda\./g)?.length ?? 0

    /** One more bag of rice than there is. */
    async function enterRice() {
      const counter = await openSale(STOCK)
      // Scripted after openSale has entered the first rice, so the answer of 1 is spent on the
      // second bag, which would make two. Later questions get 99 and pass. The delay of 500 ms
      // keeps the refusal pending while the test goes on typing.
      const answer = { path: '/product/stock', delayMs: 500 }
      await counter.portal.script({ ...answer, times: 1, body: { quantity: 1 } })
      await counter.portal.script({ ...answer, times: Number.POSITIVE_INFINITY, body: { quantity: 99 } })
      const refusals = countRefusals()
      await counter.typeAhead([...'103', 'Enter'])
      // Replaces the count over the whole page by the refusals since this entry began, because
      // toasts of earlier tests would otherwise be counted too.
      return { ...counter, countRefusals: () => countRefusals() - refusals }
    }

    // Five entries queue behind the refused bag. They must come in in their order and with their
    // quantities: 1 soda, a crate as 12, 1 soda, and 2 of the product 107. The rice stays at 1 and
    // is refused once, not again for each later entry.
    test('nothing that is scanned or typed on leaves unpaid', async () => {
      const { scan, typeAhead, lines, countRefusals } = await enterRice()
      for (const code of [SODA, CRATE, SODA]) await scan(code)
      await typeAhead([...'2*107', 'Enter'])
      const sodas = [1, 12, 1].map(count => `${count} x 4.5 REFRIGERANTE LATA`)
      await expect.poll(lines).toEqual(['1 x 10 ARROZ 5KG', ...sodas, '2 x 12 HAMBURGUER'])
      expect(countRefusals()).toBe(1)
    })

    // The refusal must not stop the keys behind it: soda, F1 and two Enters pay 10 + 4.5 = 14.5,
    // without the second bag.
    test('who pays by heart sells the rest, and reads what is not in it', async () => {
      const { typeAhead, countRefusals } = await enterRice()
      await typeAhead([...'101', 'Enter', 'F1', 'Enter', 'Enter'])
      await expect.poll(() => db.documentpayment.toArray()).toMatchObject([{ total_payment: 14.5 }])
      expect(countRefusals()).toBe(1)
    })

    test('who types on behind a refused quantity reads it, and hands out nothing unpaid', async () => {
      const { dispatch, portal, typeAhead, lines, ...counter } = await openSale(STOCK)
      await portal.script({ path: '/product/stock', delayMs: 500, times: 1, body: { quantity: 1 } })
      const refusals = countRefusals()
      // Opens the quantity of the first line, so the '2' that follows is a new quantity and no
      // product code. With a stock of 1 it is refused and the line keeps its 1.
      await dispatch(editLineQuantity(0))
      await typeAhead([...'2', 'Enter', ...'101', 'Enter'])
      await expect.poll(lines).toEqual(['1 x 10 ARROZ 5KG', '1 x 4.5 REFRIGERANTE LATA'])
      // The refusal is told once as a notice and leaves no error in the sale's own field, where it
      // would stand in the way of the soda's code.
      expect([countRefusals() - refusals, counter.sale().interactiveError]).toEqual([1, ''])
    })
  })

  test('a member pays no full price unread where the Portal fails, and the quantity typed before it counts', async () => {
    const { dispatch, portal, type, typeAhead, lines, sale } = await openSale({
      settings: { fidelity: { active: true } },
    })
    await portal.script({ path: '/customer/fidelity/list', delayMs: 500, times: 1, status: 500 })
    const countFailures = () => document.body.textContent.match(/O Portal respondeu com o erro 500/g)?.length ?? 0
    const failures = countFailures()
    // Escape puts the question aside, then '3*' is typed as the quantity for the next product. It
    // has to survive the CPF entered in between, and so the soda comes in three times.
    await type(['Escape', ...'3*']) // the first product's question for a member
    await dispatch(handleSaleKeyPress({ keyAction: 'INFORM_CPF_FIDELITY' }))
    await typeAhead([...'24815360294', 'Enter', ...'101', 'Enter'])
    await expect.poll(lines).toEqual(['1 x 10 ARROZ 5KG', '3 x 4.5 REFRIGERANTE LATA'])
    // The failed request is told in a notice. An error in interactiveError would be one the
    // typed-ahead Enter could dismiss unread.
    expect([countFailures() - failures, sale().interactiveError]).toEqual([1, ''])
  })

  test('the choice of a method ends with its sale', async () => {
    const { type, dispatch, dialog, sale } = await openSale()
    await type(['F1'])
    // Both start in the same turn, so the choice is still under way when the sale is reset. Its
    // late result must neither set a status nor open a dialog in the empty sale.
    await Promise.all([dispatch(choosePaymentMethod(CASH)), dispatch(resetSaleState())])
    expect([sale().saleStatus, dialog()]).toEqual([is.STATUS_WAITING_PRODUCT, undefined])
  })

  test('what one sale remembers is let go at its end', async () => {
    const { dispatch, getState } = await openSale()
    const released: number[] = []
    // The first function makes the memory, the second gets the old one at the end of the sale.
    // After the reset a count of 0 shows a new object, and [3] shows that the old one was handed
    // over once.
    const getMemory = defineSaleMemory(
      () => ({ count: 0 }),
      ({ count }) => released.push(count),
    )
    getMemory(getState).count = 3
    await dispatch(resetSaleState())
    expect([getMemory(getState).count, released]).toEqual([0, [3]])
  })
})

// Both numbers arrive at the speed of a scanner, so speed alone cannot decide. The product's
// barcode is refused and leaves the field empty, while the nine digits are taken, leading zeros
// kept, and the payment of 10 is stored.
test('an NSU may be typed without a pause; a barcode is none', async () => {
  const { pay, scan, sale } = await openSale()
  await pay(MACHINE)
  await expect.poll(() => sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_NSU)
  await scan(SODA)
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PAYMENT_NSU, interactiveHumanIn: '' })
  await scan('000123456')
  await expect.poll(() => db.documentpayment.toArray()).toMatchObject([{ card_nsu: '000123456', total_payment: 10 }])
})

const countDropped = () => document.body.textContent?.match(/1 leitura\(s\) não lançada/g)?.length ?? 0

// Each row opens something that waits for an answer. The barcode's digits could pass for an amount
// and its Enter for a yes, so the state is noted before the scan and must be the same after it,
// with one more notice of a dropped reading.
test.each([
  { name: 'the surcharge on the sale', keys: ['F1', 'F6'] },
  { name: 'the discount on a line', keys: ['F5', 'Enter'] },
  { name: 'the amount of a payment', keys: ['F1', 'Enter'] },
  { name: 'the question whether to cancel the sale', keys: ['F4'] },
])('a scan is no answer to $name', async ({ keys }) => {
  const { type, scan, sale } = await openSale()
  await type(keys)
  const { saleStatus, paymentValue, productList } = sale()
  const dropped = countDropped()
  await scan(SODA)
  expect(sale()).toMatchObject({ saleStatus, paymentValue, productList, totalSurcharge: 0, interactiveHumanIn: '' })
  await expect.poll(countDropped).toBe(dropped + 1)
})

// The CPF belongs to no seller, so the question remains open with its error. The scanned soda
// cannot enter the sale from there; it is counted as a dropped reading, and the rice remains the
// one line.
test('a product scanned over the question for the seller does not leave unpaid: it is told; an unknown CPF is none', async () => {
  const { type, scan, lines, sale } = await openSale({
    settings: { general: { activeSellerControl: true, askUserSellerOnStartSale: true } },
  })
  const dropped = countDropped()
  await type([...'24815360294', 'Enter', 'Enter']) // the second one takes note of the refusal
  await scan(SODA)
  await expect.poll(countDropped).toBe(dropped + 1)
  expect(sale()).toMatchObject({ interactiveError: 'Vendedor não encontrado.', interactiveHumanIn: '' })
  expect(lines()).toEqual(['1 x 10 ARROZ 5KG'])
})

// A scanner may send two Enters. In the first row the second one would accept the offered amount
// of 10, in the rows with F4 it would confirm the cancellation. Where leadsTo is given the code
// itself is a valid answer, so the status does move, but just one step back to the methods.
test.each([
  { name: 'pays nothing', keys: ['F1', 'Enter'] },
  { name: 'cancels no sale', keys: ['F4'] },
  { name: "cancels no sale behind the shop's own label", keys: ['F4'], code: '0012345' },
  {
    name: "pays nothing behind the customer's CPF",
    keys: ['F1', 'F9'],
    code: '24815360294',
    leadsTo: is.STATUS_WAITING_PAYMENT_METHOD,
  },
])('the second Enter of a scanner that ends with two $name', async ({ keys, code = SODA, leadsTo }) => {
  const { type, scan, lines, sale } = await openSale()
  await type(keys)
  const saleStatus = leadsTo ?? sale().saleStatus
  await scan(code, ['Enter', 'Enter'])
  await sleep(100) // so long a key that waited has to act
  expect([sale().saleStatus, lines(), await db.document.count()]).toEqual([saleStatus, ['1 x 10 ARROZ 5KG'], 0])
})

// With useCommaForCents a typed 5 means 5.00 and not 0.05, so a card numbered 5 looks just like an
// amount. The card is tried twice, at the choice of a method and at the open amount, and neither
// may pay. The same digit from a hand then pays 5.
test.each(['9051', '88', '5'])(
  "at a comanda's payment card %s, of a second one, pays nothing, and an amount typed by hand does",
  async card => {
    const { type, scan, fill, sale } = await openSale({ settings: { general: { useCommaForCents: true } } })
    await type(['F1'])
    // Makes the sale that of comanda 9050, so the cards scanned below, with other numbers, belong
    // to a different one.
    await fill({ selectedPreSale: { idpresale: 'comanda-9050', identificator: '9050' } })
    const scanCard = async () => {
      await scan(card, ['Enter', 'Enter'])
      await sleep(100) // so long a key that waited has to act
    }
    await scanCard()
    expect(sale().saleStatus).toBe(is.STATUS_WAITING_PAYMENT_METHOD)
    await type(['Enter'])
    await scanCard()
    expect(sale()).toMatchObject({
      saleStatus: is.STATUS_WAITING_PAYMENT_VALUE,
      paymentList: [],
      interactiveHumanIn: '',
    })
    await type(['5', 'Enter', 'Enter'])
    await expect.poll(() => sale().paymentList).toMatchObject([{ value: 5 }])
  },
)

// Every sale starts with rice at 10 and amounts are in cents. '2000' gives 10 change, which a
// stray 1 in front would spoil; '100' off leaves 9. A fee set to 0 must not come back when the CPF
// is entered, or the total would be 11. In the budget rows F11 is refused once 3.00 are paid, but
// accepted without payments, and then leads straight to the confirmation.
test.each([
  {
    name: 'a stray digit is no part of the amount',
    keys: ['1', 'F1', 'Enter', ...'2000', 'Enter'],
    sale: { totalChange: 10 },
  },
  { name: 'nor of the discount', keys: ['1', 'F1', 'F5', ...'100', 'Enter'], sale: { totalFinal: 9 } },
  {
    name: 'a discount typed over a granted one and given up leaves the granted one',
    keys: ['F5', 'Enter', ...'100', 'Enter', 'F5', '1', 'Escape', 'ArrowDown', 'Enter', ...'900', 'Escape'],
    sale: { totalFinal: 9 },
  },
  { name: "the keypad's comma is a comma", keys: ['1', 'Decimal', '5'], sale: { interactiveHumanIn: '1,5' } },
  { name: 'and so is its point', keys: ['1', 'Point', '5'], sale: { interactiveHumanIn: '1,5' } },
  {
    name: 'a service fee that was taken off stays off',
    settings: { general: { autoAplly10Percent: true } },
    keys: ['F1', 'F6', '0', 'Enter', 'F9', ...'11144477735', 'Enter'],
    sale: { totalFinal: 10, saleStatus: is.STATUS_WAITING_PAYMENT_METHOD },
  },
  {
    name: 'a discount given at the payment stays when the CPF is typed there',
    keys: ['F1', 'F5', ...'100', 'Enter', 'F9', ...'11144477735', 'Enter'],
    sale: { totalFinal: 9, saleStatus: is.STATUS_WAITING_PAYMENT_METHOD },
  },
  {
    name: 'a sale with a payment becomes no budget that takes none',
    settings: { budget: { active: true, enablePayment: false } },
    keys: ['F1', 'Enter', ...'300', 'Enter', 'Escape', 'F11'],
    sale: { operation: is.OPERATION_SALE, totalReceived: 3 },
  },
  {
    name: 'a sale that becomes a budget at the payment is asked for no money where budgets take none',
    settings: { budget: { active: true, enablePayment: false } },
    keys: ['F1', 'F11'],
    sale: { operation: is.OPERATION_BUDGET, saleStatus: is.STATUS_CONFIRMING_FINISH_DOCUMENT, paymentList: [] },
  },
])('$name', async ({ settings, keys, sale: expected }) => {
  const { type, sale } = await openSale({ settings })
  await type(keys)
  expect(sale()).toMatchObject(expected)
})

test('a line gets back what it had, however its discount is left', async () => {
  const { type, dispatch, sale } = await openSale()
  await type(['F5', 'Enter', ...'900'])
  // The status is changed directly, without Escape, while 9.00 stands typed but unconfirmed.
  // Restoring the line must therefore hang on leaving the entry, not on the key that leaves it.
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_WAITING_PRODUCT }))
  expect(sale().productList[0]?.total_discount).toBe(0)
})

test('the seller who is asked at the start sells the first line too', async () => {
  const { dispatch, sale } = await openSale({
    settings: { general: { activeSellerControl: true, askUserSellerOnStartSale: true } },
  })
  // The rice was entered before there was a seller, so setting one has to write the seller into
  // the existing line too.
  await dispatch(setSaleSeller({ iduser: 'caio', name: 'Caio' } as UserRecord))
  expect(sale().productList).toMatchObject([{ iduserseller: 'caio', userseller_name: 'Caio' }])
})

/**
 * The pattern can be shared despite its g flag, as match starts from the beginning of the text
 * each time.
 */
const TAKEN_OFF = /desconto ou acréscimo da venda foi retirado/g
const countTakenOff = () => document.body.textContent?.match(TAKEN_OFF)?.length ?? 0

// All three rows come back to 10. The notice is due for a change made by hand, 1.00 down to 9 or
// up to 11, since it is lost. The automatic 10 % also makes 11 but is applied again at the next
// payment, so nothing is told.
test.each([
  { name: 'a discount', keys: ['F5', ...'100', 'Enter'], total: 9, told: 1 },
  { name: 'a surcharge', keys: ['F6', ...'100', 'Enter'], total: 11, told: 1 },
  { name: 'the automatic 10 %', general: { autoAplly10Percent: true }, keys: [], total: 11, told: 0 },
])('who goes back for one more item reads that $name went, unless it comes again', async row => {
  const { type, sale } = await openSale({ settings: { general: row.general } })
  await type(['F1', ...row.keys])
  expect(sale().totalFinal).toBe(row.total)
  const before = countTakenOff()
  await type(['Escape'])
  await expect.poll(() => sale().totalFinal).toBe(10)
  await sleep(100) // the notice is drawn
  // Compared after a fixed wait and not polled: a row that expects no notice would pass a poll at
  // once, before a wrong one could appear.
  expect(countTakenOff() - before).toBe(row.told)
})

test('a refused count of installments is not kept for the next payment', async () => {
  const { pay, type, sale } = await openSale()
  // Allows up to 3 installments, so the 7 below is refused. The cash payment of 1.00 that follows
  // must record 1 and not the number left over from the refusal.
  await db.paymentmethod.update('credit', { installments: 3 })
  await pay(CREDIT)
  await type(['7', 'Enter', 'Escape'])
  await pay(CASH, '100')
  expect(sale().paymentList).toMatchObject([{ installments: 1 }])
})

test('a partly paid sale comes back from under the question whether to leave', async () => {
  const { pay, dispatch, sale } = await openSale()
  await pay(CASH, '300')
  dispatch(updateSaleReducer({ saleStatus: is.STATUS_CONFIRMING_EXIT }))
  // The sale is restored while the question to leave covers it. The total of 10 less the 3 already
  // paid must be reckoned again, which gives 7.
  dispatch(restoreSavedSale())
  await sleep(20)
  expect(sale().totalRemaining).toBe(7)
})

test('no key raises or lowers a refund', async () => {
  const { type, fill, sale } = await openSale()
  // As a return, the sale must ignore both the discount key and the surcharge key, so the status
  // does not move.
  await fill({ operation: is.OPERATION_SALE_RETURN })
  await type(['F5', 'F6'])
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_PRODUCT)
})

test('in the consultation a scan shows its product, and a hand takes that one', async () => {
  const { type, scan, lines } = await openSale({ settings: { general: { allowInsertProductOnPriceConsult: true } } })
  await type(['F10'])
  await scan(RICE)
  await scan(SODA)
  // Neither scan has sold anything: still the one rice from openSale. The second scan replaces the
  // product on show, so the Enter takes the soda and not the rice.
  expect(lines()).toHaveLength(1)
  await type(['Enter'])
  expect(lines()).toEqual(['1 x 10 ARROZ 5KG', '1 x 4.5 REFRIGERANTE LATA'])
})

describe('the last look', () => {
  test('payments that make another total: nothing is stored', async () => {
    const { fill, dispatch, dialog, portal } = await openSale()
    // The change of 3 makes the payments differ from the sale's total. The final check must answer
    // false, store no document and say so in a dialog.
    await fill({ paymentList: [makePayment({ change: 3 })] })
    expect([await dispatch(finalizeSale()), await db.document.count()]).toEqual([false, 0])
    expect(dialog()?.text).toContain('Os pagamentos, sem o troco, somam')
    await expect
      .poll(async () => JSON.stringify(await portal.calls('/logerror')))
      .toMatch(/high.*não gravado|não gravado.*high/)
  })
})

describe('a budget that was paid', () => {
  async function bill(method: number, digits: string) {
    // 69 is the key code of the letter E, which is why rush('e') below starts the billing.
    const settings = { budget: { active: true, enablePayment: true }, hotkey: { BILL_BUDGET: 69 } }
    const counter = await openSale({ settings })
    await counter.type(['F11'])
    await counter.pay(method, digits)
    // Empties the sale, so that what the tests read afterwards comes from the stored budget and is
    // not left over from paying it.
    await counter.dispatch(resetSaleState())
    await counter.rush('e')
    await counter.rush('Enter', 'Enter')
    // Billing is done when the sale knows which budget it came from; until then its totals may
    // still be those of an empty sale.
    await expect.poll(() => counter.sale().budgetOringinId).not.toBe(null)
    return counter
  }

  // 50.00 were handed over for 10 and the change went out with the budget. The billed sale must
  // count just the 10 as received, or 40 would be given back a second time.
  test('gives its change once', async () => {
    const { sale } = await bill(CASH, '5000')
    expect(sale()).toMatchObject({ totalReceived: 10, totalChange: 0 })
  })

  // Pix took 10 % off, 10 to 9. That discount hangs on the payment, so cancelling it leaves the
  // full 10 to be paid, not 9.
  test("loses its method's discount with that payment", async () => {
    const { sale, dispatch } = await bill(PIX, '')
    expect(sale().totalFinal).toBe(9)
    dispatch(cancelPayment(0))
    await expect.poll(() => sale().totalRemaining).toBe(10)
  })
})
