// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { loadCashierOpenClose } from '@/cashier/screen/cashierOpenClose'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { getOpenCashierControl } from '@/helper/Function/cashier/openCashier'
import { sumBy } from '@/helper/Function/lists'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { openRestaurant } from '@/order/presale/preSaleFixture'
import { addPayment } from '@/payment/entry/addPayment'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { cancelFinishedDocument } from '@/sale/engine/cancellation/cancelFinishedDocument'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { billBudget } from '@/sale/engine/document/billBudget'
import { putPreSaleAway } from '@/sale/engine/document/savePreSaleAndReset'
import { makeLine } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import type { SalePayment } from '@/type/SalePayment'
import { OPERATION_BUDGET, OPERATION_SALE } from '@/type/sale'
import { bookPayments, readOrderMoney } from './orderMoney'
import { readCashierBalances } from './readCashierBalances'

/**
 * The only payment method on record, which is why index 0 selects it below.
 */
const CASH = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', allowchange: 1, cashierclose: 1 }

/** Ana, Bia and Caio at one checkout, each with a cashier and a drawer of his own. What they do moves cash alone. */
async function openDrawers(mergeSaleAndBudget: boolean) {
  // Each first cashier has its operator's name as its id, so the expected drawers can be keyed by
  // 'ana', 'bia' and 'caio'. Budgets accept payments, so quotes can move cash too.
  const { portal, open, onPortal, dispatch, getState, sale, fill } = await openRestaurant({
    settings: {
      budget: { active: true, enablePayment: true, startOperation: 'sale' },
      cashier: {
        ...{ active: true, activePortal: true, enableOperatorChange: true, mergeSaleAndBudget },
        blockCancelSaleOutsideOpenedCashier: false,
      },
    },
    records: {
      paymentmethod: [CASH as never],
      product: [{ idproduct: 'rice', active: 1, name: 'rice', price: 10, unit: 'UN' }],
      cashiercontrol: ['ana', 'bia', 'caio'].map(iduser => ({
        ...{ idcashiercontrol: iduser, iduser, opened: new Date(), created: new Date() },
      })),
    },
  })
  await portal.records('presale', [{ idpresale: 'comanda-12', products: [makeLine({ price: 100 })] }])
  // Kept before any step changes the logged user; each step copies it under another id and name.
  const operator = getLoggedUser()
  const getCashierId = async (iduser: string) =>
    (await getOpenCashierControl(getState(), { iduser }))?.idcashiercontrol ?? ''

  // An amount of 0, or NaN from a step without a number, pays all that remains.
  const pay = async (amount: number) => {
    await dispatch(goToPayment())
    await dispatch(selectPaymentMethod(0))
    await dispatch(addPayment({ paymentValue: amount || sale().totalRemaining }))
  }
  // The keys are the verbs of the steps. Each act gets the number of its step, or NaN when there
  // is none.
  const acts: Record<string, (amount: number) => unknown> = {
    sells: price => fill({ operation: OPERATION_SALE, productList: [makeLine({ price })] }),
    // A comanda that was billed before opens without products and then gets one line at the price
    // of the step. Otherwise that price is not used.
    async opensComanda(price) {
      await open('12')
      if (sale().productList.length === 0) await fill({ productList: [makeLine({ price })] })
    },
    quotes: price => fill({ operation: OPERATION_BUDGET, productList: [makeLine({ price })] }),
    putsAway: () => dispatch(putPreSaleAway()),
    /** A waiter brings a coffee while the guest pays: it stays in the comanda. */
    async finishesBeforeCoffee(price) {
      // The checkout goes to payment first, so it holds the comanda as it was before the coffee is
      // added on the Portal.
      await dispatch(goToPayment())
      const products = [(await onPortal('12'))?.products, makeLine({ idproduct: 'coffee', price })].flat()
      await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', products }])
      await dispatch(selectPaymentMethod(0))
      await dispatch(addPayment({ paymentValue: sale().totalRemaining }))
      // Only the coffee may be left: of a comanda of 100 with 40 paid, Bia pays 60, and the coffee
      // of 10 remains as its new total.
      await expect.poll(async () => (await onPortal('12'))?.totalpresale).toBe(price)
    },
    /** The same at another checkout. */
    seesItBilledElsewhere: price =>
      portal.records('presale', [
        { idpresale: 'comanda-12', update: 'other', products: [makeLine({ price })], payments: [] },
      ]),
    // Every line gets the new price. A single line of 100 with 90 paid that drops to 70 leaves 20
    // to give back when the sale is finished.
    takesDishBack: price => fill({ productList: sale().productList.map(line => ({ ...line, price })) }),
    takes: pay,
    async finishes() {
      // Read before finishing, while the sale on screen still names its comanda; the wait below
      // needs the id.
      const comanda = sale().selectedPreSale?.idpresale
      // Paying the rest completes the sale, so finalizeSale is dispatched only when nothing
      // remains, for instance after a dish went back.
      await (sale().totalRemaining > 0 ? pay(0) : dispatch(finalizeSale()))
      if (comanda) await expect.poll(() => db.presale.get(comanda)).toBeUndefined()
    },
    // Takes back the first payment in the list, so a second call reaches the next one: with 20 and
    // 30 paid, the drawer goes to -20 and then to -50.
    async givesBack() {
      await dispatch(goToPayment())
      dispatch(cancelPayment(0))
    },
    cancelsSale: () => dispatch(cancelOpenSale(null)),
    async bills() {
      const budgets = await db.document.where({ operation: 'budget' }).toArray()
      // Without an active budget the step does nothing, which the random run relies on, since it
      // may choose this act at any time.
      const [budget] = budgets.filter(({ status }) => status === 'active')
      if (budget) await dispatch(billBudget(budget))
    },
    async cancelsDocument() {
      const document = (await db.document.toArray()).findLast(({ status }) => status === 'active')
      if (document) await dispatch(cancelFinishedDocument(document, null))
    },
    /** While the sale on screen is open. */
    async closes() {
      await dispatch(loadCashierOpenClose())
      const { iduser = '' } = getLoggedUser() ?? {}
      // One instant ends the old shift and starts the new one, so there is no gap between them.
      // The new id is random, so the next shift has a drawer entry of its own.
      const [idcashiercontrol, now] = [crypto.randomUUID(), new Date()]
      // The old shift must be closed before the new one is added, or the operator would have two
      // open at once.
      await db.cashiercontrol.update(await getCashierId(iduser), { closed: now })
      await db.table('cashiercontrol').add({ idcashiercontrol, iduser, opened: now, created: now })
    },
  }
  return {
    sale,
    getCashierId,
    /** "ana takes 20" */
    async play(step: string) {
      const [iduser, act, amount] = step.split(' ')
      // The acts run under whoever is logged in, so the operator is switched before the act
      // starts.
      storage.setItem('loggedUser', JSON.stringify({ ...operator, iduser, name: iduser }))
      await acts[act](Number(amount))
      await dispatch(runSaleCommand(async () => {}))
    },
    /** What all customers have paid by now. */
    async sumPaid() {
      // Cancelled documents drop out here, so a cancellation lowers the sum by what had been paid
      // for them.
      const documents = (await db.document.toArray()).filter(({ status }) => status === 'active')
      const ids = documents.map(({ iddocument }) => iddocument)
      const stored = await db.documentpayment.where('iddocument').anyOf(ids).toArray()
      const held = stored.filter(({ tef_reversal }) => tef_reversal !== 'done')
      const onComanda = ((await onPortal('12'))?.payments ?? []) as SalePayment[]
      // A payment may be on the comanda, in a stored document and on screen at the same time.
      // Keyed by its id it counts once, so 40 seen in two places stays 40. Where the values
      // differ, the screen wins over the document, and the document over the comanda.
      const values = new Map([
        ...onComanda.map(({ idcashierpayment, value }) => [idcashierpayment, value] as const),
        ...held.map(({ idcashierpayment, total_payment }) => [idcashierpayment, total_payment] as const),
        ...sale().paymentList.map(({ idcashierpayment, value }) => [idcashierpayment, value] as const),
      ])
      return sumBy([...values.values()], Number)
    },
    /** What the closing's paper lets each of them expect in his drawer. */
    async readExpected() {
      const expected: Record<string, number> = {}
      // This function is polled and books payments itself, so the table is copied first and put
      // back at the end. Otherwise one check would change what the next one reads.
      const book = await db.drawerpayment.toArray()
      // Books the payments of the open sale as a closing would, before any balance is read;
      // skipped once the sale has a document id.
      if (!sale().idDocument) await bookPayments(getState(), sale(), sale().paymentList)
      for (const cashier of await db.cashiercontrol.toArray()) {
        const balanceOf = await readCashierBalances(cashier, getState().HelperSettings.cashier)
        const money = await readOrderMoney(cashier, getState().HelperSettings.cashier)
        // Money with the reason 'taken' is added to the drawer and any other reason is subtracted:
        // a balance of 30 with 20 taken and 10 of another reason gives 40.
        const named = money.map(({ reason, amount }) => (reason === 'taken' ? amount : -amount))
        expected[cashier.idcashiercontrol] = named.reduce((sum, amount) => sum + amount, balanceOf(CASH).current)
      }
      // What a closing books of the open sale is no help for the next steps.
      await db.drawerpayment.clear()
      // Works only after the clear, because bulkAdd fails on keys that are still there.
      await db.drawerpayment.bulkAdd(book)
      return expected
    },
  }
}

/**
 * The number after "=" is what the acting operator's drawer holds after the step, not the change.
 * In the first case Bia takes 10 and gives back Ana's 20 and her own 10, which leaves her at -20.
 * A step without "=" must leave all drawers as they were.
 */
const CASES: { name: string; steps: string[]; mergeSaleAndBudget?: boolean }[] = [
  {
    name: 'an open sale is cancelled by the next operator',
    steps: ['ana sells 50', 'ana takes 20 = 20', 'bia takes 10 = 10', 'bia cancelsSale = -20'],
  },
  {
    name: 'a third operator cancels a sale that two had been paid for',
    steps: ['ana sells 50', 'ana takes 20 = 20', 'bia finishes = 30', 'caio cancelsDocument = -50'],
  },
  {
    name: 'what another operator gave back of a comanda is paid again',
    steps: ['ana opensComanda', 'ana takes 40 = 40', 'ana putsAway', 'bia opensComanda', 'bia givesBack = -40'].concat([
      'bia putsAway',
      'ana opensComanda',
      'ana finishes = 140',
    ]),
  },
  {
    name: 'a dish that was paid goes back, and its money out of another drawer',
    steps: ['ana opensComanda', 'ana takes 90 = 90', 'ana putsAway', 'bia opensComanda'].concat([
      'bia takesDishBack 70',
      'bia finishes = -20',
      'caio cancelsDocument = -70',
    ]),
  },
  {
    name: 'what was ordered while a comanda was paid is paid after it',
    steps: ['ana opensComanda', 'ana takes 40 = 40', 'ana putsAway', 'bia opensComanda'].concat([
      'bia finishesBeforeCoffee 10 = 60',
      'bia opensComanda',
      'bia takes 4 = 64',
      'bia finishes = 70',
    ]),
  },
  {
    name: 'and after another checkout had billed the comanda',
    steps: ['ana opensComanda', 'ana takes 40 = 40', 'ana putsAway', 'ana seesItBilledElsewhere 10'].concat([
      'ana opensComanda',
      'ana takes 4 = 44',
      'ana finishes = 50',
    ]),
  },
  {
    name: 'a budget that counts as a sale loses its payments while it is billed',
    steps: ['ana quotes 50', 'ana takes 20 = 20', 'bia finishes = 30', 'caio bills', 'caio givesBack = -20'].concat([
      'caio givesBack = -50',
      'caio finishes = 0',
    ]),
    mergeSaleAndBudget: true,
  },
]
for (const { name, steps, mergeSaleAndBudget = false } of CASES) {
  test(`each closing explains its drawer: ${name}`, async () => {
    const { play, readExpected } = await openDrawers(mergeSaleAndBudget)
    const drawers: Record<string, number> = { ana: 0, bia: 0, caio: 0 }
    for (const step of steps) {
      const [act, held] = step.split(' = ')
      await play(act)
      if (held) drawers[act.split(' ')[0]] = Number(held)
      // All three drawers are compared after every step, so money that lands in the wrong one
      // fails at the step that put it there.
      await expect.poll(readExpected, { message: step }).toEqual(drawers)
    }
  })
}

/** Numbers below `limit`, the same in every run of the seed. */
function createDice(seed: number) {
  let state = seed
  return (limit: number) => {
    // The product stays far below 2^53, so the arithmetic is exact. The seed must not be 0, which
    // would repeat forever. Seed 1 gives 48271 first, and with a limit of 3 that is 1, so Bia
    // makes the first move.
    state = (state * 48271) % 2147483647
    return state % limit
  }
}

test.each([
  { seed: 1, mergeSaleAndBudget: false },
  { seed: 2, mergeSaleAndBudget: true },
])(
  'after each of forty random steps all closings explain their drawers: %o',
  async ({ seed, mergeSaleAndBudget }) => {
    const roll = createDice(seed)
    const { play, sale, readExpected, sumPaid, getCashierId } = await openDrawers(mergeSaleAndBudget)
    const drawers: Record<string, number> = { ana: 0, bia: 0, caio: 0 }
    const steps: string[] = []
    while (steps.length < 40) {
      const { productList, paymentList, selectedPreSale, totalRemaining } = sale()
      // An act that is listed twice is twice as likely. Those that need a payment, a comanda or an
      // unpaid rest are offered only when there is one.
      const acts =
        productList.length > 0
          ? ['finishes', 'finishes', 'takesDishBack', 'closes', 'cancelsSale']
              .concat(totalRemaining > 1 ? ['takes', 'takes'] : [])
              .concat(paymentList.length > 0 ? ['givesBack'] : [])
              .concat(selectedPreSale ? ['putsAway', 'putsAway'] : [])
          : ['sells', 'quotes', 'bills', 'cancelsDocument', 'closes', 'opensComanda', 'opensComanda', 'opensComanda']
      const iduser = ['ana', 'bia', 'caio'][roll(3)]
      const act = acts[roll(acts.length)]
      // A part payment stays below the rest: with 50 remaining it is 1 to 49, so 'takes' never
      // completes a sale. A rest of 1 would mean roll(0), which is NaN, hence the condition above.
      const amount = act === 'takes' ? 1 + roll(totalRemaining - 1) : 20 + roll(100)
      steps.push(`${iduser} ${act} ${amount}`)

      // Both are read before the step: 'closes' replaces the operator's open cashier, and the
      // change in money belongs to the one that was open when the step began.
      const [paid, cashier] = [await sumPaid(), await getCashierId(iduser)]
      await play(steps.at(-1) ?? '')
      // What the customers pay and get back goes through the drawer of whoever is at work.
      drawers[cashier] += (await sumPaid()) - paid
      // After 'closes' the new shift enters with an empty drawer. The closed one keeps its entry
      // and is still compared in later steps.
      drawers[await getCashierId(iduser)] ??= 0
      await expect.poll(readExpected, { message: steps.join('\n') }).toEqual(drawers)
    }
  },
  60_000,
)
