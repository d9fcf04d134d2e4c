// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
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
import { makeLine, makePayment } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { OPERATION_BUDGET, OPERATION_SALE } from '@/type/sale'
import { keepLeftSale, readOrderMoney } from './orderMoney'
import { readCashierBalances } from './readCashierBalances'

const CASH = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', allowchange: 1, cashierclose: 1 }

/** Ana, Bia and Caio at one checkout, each with a cashier and a drawer of his own. What they do moves cash alone. */
async function openDrawers(mergeSaleAndBudget: boolean) {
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
  const operator = getLoggedUser()
  const drawers: Record<string, number> = { ana: 0, bia: 0, caio: 0 }

  const pay = async (amount: number) => {
    await dispatch(goToPayment())
    await dispatch(selectPaymentMethod(0))
    await dispatch(addPayment({ paymentValue: amount || sale().totalRemaining }))
  }
  const acts: Record<string, (amount: number) => unknown> = {
    sells: price => fill({ operation: OPERATION_SALE, productList: [makeLine({ price })] }),
    /** Refused at the end: its product is unknown. */
    sellsUnknown: price => fill({ operation: OPERATION_SALE, productList: [makeLine({ price, idproduct: 'ghost' })] }),
    mends: () => fill({ ...sale(), productList: sale().productList.map(line => ({ ...line, idproduct: 'rice' })) }),
    opensComanda: () => open('12'),
    quotes: price => fill({ operation: OPERATION_BUDGET, productList: [makeLine({ price })] }),
    putsAway: () => dispatch(putPreSaleAway()),
    /** A waiter brings a coffee while the guest pays: it stays in the comanda. */
    async finishesBeforeCoffee(price) {
      await dispatch(goToPayment())
      const products = [(await onPortal('12'))?.products, makeLine({ idproduct: 'coffee', price })].flat()
      await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', products }])
      await dispatch(selectPaymentMethod(0))
      await dispatch(addPayment({ paymentValue: sale().totalRemaining }))
      await expect.poll(async () => (await onPortal('12'))?.totalpresale).toBe(price)
    },
    /** The same at another checkout. */
    seesItBilledElsewhere: price =>
      portal.records('presale', [
        { idpresale: 'comanda-12', update: 'other', products: [makeLine({ price })], payments: [] },
      ]),
    takesDishBack: price => fill({ productList: sale().productList.map(line => ({ ...line, price })) }),
    takes: pay,
    finishes: () => (sale().totalRemaining > 0 ? pay(0) : dispatch(finalizeSale())),
    async givesBack() {
      await dispatch(goToPayment())
      dispatch(cancelPayment(0))
    },
    cancelsSale: () => dispatch(cancelOpenSale(null)),
    async sellsBudget(value) {
      const paymentList = [makePayment({ value })]
      await fill({ operation: OPERATION_BUDGET, productList: [makeLine({ price: value })], paymentList })
      await dispatch(finalizeSale())
    },
    bills: async () => dispatch(billBudget((await db.document.where({ operation: 'budget' }).toArray())[0])),
    async cancelsDocument() {
      const document = (await db.document.toArray()).findLast(({ status }) => status === 'active')
      if (document) await dispatch(cancelFinishedDocument(document, null))
    },
    async closes() {
      await db.cashiercontrol.update(getLoggedUser()?.iduser ?? '', { closed: new Date() })
      await keepLeftSale(getLoggedUser()?.iduser ?? '', sale())
    },
  }
  return {
    /** "ana takes 20 = 20": what Ana does, and what her drawer holds afterwards. */
    async play(step: string) {
      const [, iduser, act, amount, held] = step.match(/^(\w+) (\w+) ?(\d*)(?: = (-?\d+))?$/) ?? []
      storage.setItem('loggedUser', JSON.stringify({ ...operator, iduser, name: iduser }))
      await acts[act](Number(amount))
      await dispatch(runSaleCommand(async () => {}))
      if (held) drawers[iduser] = Number(held)
    },
    drawers,
    /** What the closing's paper lets each of them expect in his drawer. */
    async readExpected() {
      const expected: Record<string, number> = {}
      for (const cashier of await db.cashiercontrol.toArray()) {
        const balanceOf = await readCashierBalances(cashier, getState().HelperSettings.cashier)
        const money = await readOrderMoney(cashier.idcashiercontrol, sale())
        const named = money.map(({ reason, amount }) => (reason === 'taken' ? amount : -amount))
        expected[cashier.idcashiercontrol] = named.reduce((sum, amount) => sum + amount, balanceOf(CASH).current)
      }
      return expected
    },
  }
}

const CASES: { name: string; steps: string[]; mergeSaleAndBudget?: boolean }[] = [
  {
    name: 'a payment of an open sale goes back out of another drawer',
    steps: ['ana sells 50', 'ana takes 20 = 20', 'bia givesBack = -20', 'ana finishes = 70'],
  },
  {
    name: 'an open sale is cancelled by the next operator',
    steps: ['ana sells 50', 'ana takes 20 = 20', 'bia takes 10 = 10', 'bia cancelsSale = -20'],
  },
  {
    name: 'a cashier closes while a sale with its money is open',
    steps: ['ana sells 50', 'ana takes 20 = 20', 'ana closes', 'bia finishes = 30'],
  },
  {
    name: 'a sale that was paid and refused is finished by the next operator',
    steps: ['ana sellsUnknown 50', 'ana finishes = 50', 'bia mends', 'bia finishes'],
  },
  {
    name: 'one operator goes on with the comanda that another has on the screen',
    steps: ['ana opensComanda', 'ana takes 40 = 40', 'bia takes 10 = 10', 'bia putsAway', 'caio opensComanda'],
  },
  {
    name: 'what another operator gave back of a comanda is not counted by its end',
    steps: ['ana opensComanda', 'ana takes 40 = 40', 'ana putsAway', 'bia opensComanda', 'bia givesBack = -40'].concat([
      'bia putsAway',
      'ana opensComanda',
      'ana finishes = 140',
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
    name: 'a dish that was paid goes back, and its money out of another drawer',
    steps: ['ana opensComanda', 'ana takes 90 = 90', 'ana putsAway', 'bia opensComanda'].concat([
      'bia takesDishBack 70',
      'bia finishes = -20',
    ]),
  },
  {
    name: 'a budget that two operators were paid for is billed',
    steps: ['ana quotes 50', 'ana takes 20 = 20', 'bia finishes = 30', 'bia bills', 'bia finishes'],
  },
  {
    name: 'and so is one that is cancelled',
    steps: ['ana quotes 50', 'ana takes 20 = 20', 'bia finishes = 30', 'bia cancelsDocument = -20'],
  },
  {
    name: 'a third operator cancels a sale that two had been paid for',
    steps: ['ana sells 50', 'ana takes 20 = 20', 'bia finishes = 30', 'caio cancelsDocument = -50'],
  },
  {
    name: 'a budget that counts as a sale loses a payment while it is billed',
    steps: ['ana sellsBudget 60 = 60', 'ana bills', 'ana givesBack = 0', 'ana cancelsSale'],
    mergeSaleAndBudget: true,
  },
  {
    name: 'and so it does when another operator bills it',
    steps: ['ana sellsBudget 60 = 60', 'bia bills', 'bia givesBack = -60', 'bia finishes = 0'],
    mergeSaleAndBudget: true,
  },
  {
    name: 'a budget that counts as a sale, and that two operators were paid for, is billed',
    steps: ['ana quotes 50', 'ana takes 20 = 20', 'bia finishes = 30', 'bia bills', 'bia finishes'],
    mergeSaleAndBudget: true,
  },
  {
    name: 'and one of its payments goes back out of a third drawer',
    steps: ['ana quotes 50', 'ana takes 20 = 20', 'bia finishes = 30', 'caio bills', 'caio givesBack = -20'],
    mergeSaleAndBudget: true,
  },
  {
    name: 'and then all of them',
    steps: ['ana quotes 50', 'ana takes 20 = 20', 'bia finishes = 30', 'caio bills', 'caio givesBack = -20'].concat([
      'caio givesBack = -50',
      'caio finishes = 0',
    ]),
    mergeSaleAndBudget: true,
  },
]
for (const { name, steps, mergeSaleAndBudget = false } of CASES) {
  test(`each closing explains its drawer: ${name}`, async () => {
    const { play, drawers, readExpected } = await openDrawers(mergeSaleAndBudget)
    for (const step of steps) {
      await play(step)
      await expect.poll(readExpected, { message: step }).toEqual(drawers)
    }
  })
}
