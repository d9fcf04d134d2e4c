// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { storage } from '@/core/storage'
import { db } from '@/helper/Database/database'
import { sumBy } from '@/helper/Function/lists'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { mergePreSales } from '@/order/presale/mergePreSales'
import { openRestaurant } from '@/order/presale/preSaleFixture'
import { addPayment } from '@/payment/entry/addPayment'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { cancelFinishedDocument } from '@/sale/engine/cancellation/cancelFinishedDocument'
import { billBudget } from '@/sale/engine/document/billBudget'
import { putPreSaleAway } from '@/sale/engine/document/savePreSaleAndReset'
import { makeLine, makePayment } from '@/sale/engine/openTestSale'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import type { DocumentRecord } from '@/type/database'
import type { PreSale } from '@/type/SceneSale'
import { OPERATION_BUDGET } from '@/type/sale'
import { buildCashierReport } from './buildCashierReport'
import { keepFinishedOrders, readOrderMoney } from './orderMoney'

const CASH = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', allowchange: 1, cashierclose: 1 }

async function openCashierWithComandas() {
  const restaurant = await openRestaurant({
    settings: {
      budget: { active: true, enablePayment: true },
      cashier: { active: true, activePortal: true, blockCancelSaleOutsideOpenedCashier: false },
    },
    records: {
      paymentmethod: [CASH as never],
      product: ['rice', 'suco'].map(idproduct => ({ idproduct, active: 1, name: idproduct, price: 10, unit: 'UN' })),
    },
  })
  const { portal, open, dispatch } = restaurant
  await portal.records('presale', [{ idpresale: 'comanda-12', products: [makeLine({ price: 246.9 })] }])
  const openShift = async (idcashiercontrol: string) => {
    await db.cashiercontrol.toCollection().modify({ closed: new Date() })
    await db.table('cashiercontrol').add({ idcashiercontrol, opened: new Date(), created: new Date(), iduser: 'ana' })
  }
  const pay = async (comanda: string, paymentValue?: number) => {
    await open(comanda)
    await dispatch(goToPayment())
    await dispatch(selectPaymentMethod(0))
    await dispatch(addPayment({ paymentValue }))
  }
  return { ...restaurant, openShift, pay }
}

const kept = { name: 'Comanda 12', idpaymentmethod: 'cash' }

test('what was paid on an open comanda is named where it lies, and where it counts', async () => {
  const { sale, dispatch, getState, openShift, pay } = await openCashierWithComandas()

  await openShift('morning')
  await pay('12', 60)
  await dispatch(putPreSaleAway())
  await pay('12', 40)
  await dispatch(putPreSaleAway())
  expect(await readOrderMoney('morning')).toEqual([{ ...kept, amount: 100, reason: 'taken' }])

  await openShift('evening')
  await pay('12', 10)
  dispatch(cancelPayment(sale().paymentList.length - 1))
  await expect.poll(() => sale().saleStatus).toBe('STATUS_WAITING_PAYMENT_METHOD')
  await dispatch(putPreSaleAway())
  expect(await readOrderMoney('evening')).toEqual([])

  await pay('12', 146.9)
  await expect.poll(() => db.document.count()).toBe(1)
  await expect.poll(() => readOrderMoney('evening')).toEqual([{ ...kept, amount: 100, reason: 'counted' }])
  expect(await readOrderMoney('morning')).toEqual([{ ...kept, amount: 100, reason: 'taken' }])
  const report = async (shift: string) => (await buildCashierReport(getState(), shift, { reportText: true })).join('')
  expect(await report('morning')).toMatch(/Na gaveta, fora do total:\s+Comanda 12: +R\$ 100,00/)
  expect(await report('evening')).toMatch(/No total, recebido em outro caixa:\s+Comanda 12: +R\$ 100,00/)
})

test('cash that another cashier took is named where the customer gets it back', async () => {
  const { open, sale, dispatch, getState, openShift, pay } = await openCashierWithComandas()
  await openShift('morning')
  await pay('12', 60)
  await dispatch(putPreSaleAway())

  await openShift('evening')
  await open('12')
  await dispatch(goToPayment())
  dispatch(cancelPayment(0))
  await expect.poll(() => sale().paymentList).toEqual([])
  await expect.poll(() => readOrderMoney('evening')).toEqual([{ ...kept, amount: 60, reason: 'paid-back' }])
  expect((await buildCashierReport(getState(), 'evening', { reportText: true })).join('')).toMatch(
    /Devolvido aqui, recebido em outro caixa:\s+Comanda 12: +R\$ 60,00/,
  )
})

test('a cancelled sale names the cash that leaves the open drawer and came into another one', async () => {
  const { dispatch, openShift, pay } = await openCashierWithComandas()
  const cancelSale = async () => {
    const [document] = await db.document.toArray()
    await dispatch(cancelFinishedDocument(document, null))
    expect((await db.document.get(document.iddocument))?.status).toBe('cancelled')
  }
  await openShift('morning')
  await pay('12', 60)
  await dispatch(putPreSaleAway())
  await openShift('evening')
  await pay('12')
  await expect.poll(() => db.document.count()).toBe(1)
  await expect.poll(() => readOrderMoney('evening')).toMatchObject([{ reason: 'counted' }])
  const finished = await db.document.toArray()
  await cancelSale()
  expect(await readOrderMoney('evening')).toEqual([{ ...kept, amount: 60, reason: 'paid-back' }])

  // As if it had been cancelled after the next change of shifts.
  await db.document.bulkPut(finished)
  await openShift('night')
  await cancelSale()
  const name = `NFC-e ${finished[0].document_number}`
  expect(await readOrderMoney('night')).toEqual([{ ...kept, name, amount: 246.9, reason: 'paid-back' }])
})

test('money on a comanda that is merged into another is named once, and counts with it', async () => {
  const { onPortal, dispatch, openShift, pay } = await openCashierWithComandas()
  const readPreSale = async (number: string) => (await onPortal(number)) as PreSale | undefined
  await openShift('morning')
  await pay('12', 60)
  await dispatch(putPreSaleAway())
  await dispatch(mergePreSales((await readPreSale('12')) ?? null, (await readPreSale('7')) ?? null))
  await pay('7', 10)
  await dispatch(putPreSaleAway())
  expect(await readOrderMoney('morning')).toEqual([{ ...kept, name: 'Comanda 7', amount: 70, reason: 'taken' }])

  await pay('7')
  await expect.poll(() => db.document.count()).toBe(1)
  await expect.poll(() => readOrderMoney('morning')).toEqual([])
})

const named = (money: object) => [{ idpaymentmethod: 'cash', ...money }]

async function payBudget({ dispatch, fill, sale }: Awaited<ReturnType<typeof openCashierWithComandas>>) {
  await fill({
    operation: OPERATION_BUDGET,
    productList: [makeLine({ price: 60 })],
    paymentList: [makePayment({ value: 60 })],
  })
  expect(await dispatch(finalizeSale())).toBe(true)
  await expect.poll(() => sale().productList).toEqual([])
  const budgets = await db.document.where({ operation: 'budget' }).sortBy('document_number')
  return budgets.at(-1) as DocumentRecord
}

test('the cash of a budget is named where it lies, and where its sale counts it', async () => {
  const restaurant = await openCashierWithComandas()
  const { dispatch, openShift } = restaurant
  await openShift('morning')
  const billedAtOnce = await payBudget(restaurant)
  const taken = named({ name: `Orçamento ${billedAtOnce.document_number}`, amount: 60, reason: 'taken' })
  expect(await readOrderMoney('morning')).toEqual(taken)
  await dispatch(billBudget(billedAtOnce))
  expect(await dispatch(finalizeSale())).toBe(true)
  expect(await readOrderMoney('morning')).toEqual([])

  const budget = await payBudget(restaurant)
  const name = `Orçamento ${budget.document_number}`
  await openShift('evening')
  await dispatch(billBudget(budget))
  expect(await dispatch(finalizeSale())).toBe(true)
  expect(await readOrderMoney('morning')).toEqual(named({ name, amount: 60, reason: 'taken' }))
  expect(await readOrderMoney('evening')).toEqual(named({ name, amount: 60, reason: 'counted' }))
})

test.for([
  { mergeSaleAndBudget: false, taken: 60 },
  { mergeSaleAndBudget: true, taken: 0 },
])(
  'a paid budget that is cancelled, where budgets count as sales: $mergeSaleAndBudget',
  async ({ taken, ...cashier }) => {
    const restaurant = await openCashierWithComandas()
    const { dispatch, openShift } = restaurant
    await dispatch(saveSettings({ cashier }))
    const readAmounts = async (shift: string) =>
      (await readOrderMoney(shift)).map(({ reason, amount }) => [reason, amount])
    await openShift('morning')
    const budget = await payBudget(restaurant)
    expect(await readAmounts('morning')).toEqual(taken ? [['taken', taken]] : [])
    await dispatch(cancelFinishedDocument(budget, null))
    expect(await readAmounts('morning')).toEqual([])

    const other = await payBudget(restaurant)
    await openShift('evening')
    await dispatch(cancelFinishedDocument(other, null))
    expect([await readAmounts('morning'), await readAmounts('evening')]).toEqual([[['taken', 60]], [['paid-back', 60]]])
  },
)

test('a card that goes back while its budget is billed in the next shift is named where its slip lies', async () => {
  const { dispatch, fill, sale, openShift } = await openCashierWithComandas()
  await dispatch(saveSettings({ cashier: { mergeSaleAndBudget: true } }))
  await openShift('morning')
  const card = makePayment({ idpaymentmethod: 'card', type: 'credit-card', value: 60 })
  await fill({ operation: OPERATION_BUDGET, productList: [makeLine({ price: 60 })], paymentList: [card] })
  expect(await dispatch(finalizeSale())).toBe(true)
  const [budget] = await db.document.toArray()
  await openShift('evening')
  await dispatch(billBudget(budget))
  await dispatch(goToPayment())
  dispatch(cancelPayment(0))
  await expect.poll(() => sale().paymentList).toEqual([])
  const slip = { name: `Orçamento ${budget.document_number}`, idpaymentmethod: 'card', amount: 60, reason: 'taken' }
  await expect.poll(() => readOrderMoney('morning')).toEqual([slip])
  expect(await readOrderMoney('evening')).toEqual([])
})

test("an operator who cancels another's sale pays from his own drawer: both closings name the cash", async () => {
  const { dispatch, fill } = await openCashierWithComandas()
  await dispatch(saveSettings({ cashier: { enableOperatorChange: true } }))
  for (const iduser of ['ana', 'bia']) {
    await db.table('cashiercontrol').add({ idcashiercontrol: iduser, opened: new Date(), created: new Date(), iduser })
  }
  const card = makePayment({ idpaymentmethod: 'card', type: 'credit-card', value: 20 })
  await fill({ productList: [makeLine({ price: 70 })], paymentList: [makePayment({ value: 50 }), card] })
  expect(await dispatch(finalizeSale())).toBe(true)
  const [document] = await db.document.toArray()
  storage.setItem('loggedUser', JSON.stringify({ ...getLoggedUser(), iduser: 'bia' }))
  await dispatch(cancelFinishedDocument(document, null))
  const money = { name: `NFC-e ${document.document_number}`, amount: 50 }
  const slip = { ...money, idpaymentmethod: 'card', amount: 20, reason: 'taken' }
  const ofAna = (await readOrderMoney('ana')).sort((a, b) => b.amount - a.amount)
  expect(ofAna).toEqual([...named({ ...money, reason: 'taken' }), slip])
  expect(await readOrderMoney('bia')).toEqual(named({ ...money, reason: 'paid-back' }))
})

test('what an operator had taken for a sale that the next one finishes after a power cut is named in both closings', async () => {
  const { dispatch, fill, sale } = await openCashierWithComandas()
  await dispatch(saveSettings({ cashier: { enableOperatorChange: true } }))
  for (const iduser of ['ana', 'bia']) {
    await db.table('cashiercontrol').add({ idcashiercontrol: iduser, opened: new Date(), created: new Date(), iduser })
  }
  await fill({ productList: [makeLine({ price: 50 })] })
  const pay = async (paymentValue: number) => {
    await dispatch(goToPayment())
    await dispatch(selectPaymentMethod(0))
    await dispatch(addPayment({ paymentValue }))
  }
  await pay(20)
  storage.setItem('loggedUser', JSON.stringify({ ...getLoggedUser(), iduser: 'bia' }))
  await pay(30)
  await expect.poll(() => sale().productList).toEqual([])
  const [{ document_number }] = await db.document.toArray()
  const money = { name: `NFC-e ${document_number}`, amount: 20 }
  expect(await readOrderMoney('ana')).toEqual(named({ ...money, reason: 'taken' }))
  expect(await readOrderMoney('bia')).toEqual(named({ ...money, reason: 'counted' }))
})

test('a payment of two comandas is named once while their sale is open', async () => {
  const { open, sale, dispatch, openShift } = await openCashierWithComandas()
  await openShift('morning')
  for (const number of ['7', '12']) await open(number)
  await dispatch(goToPayment())
  await dispatch(selectPaymentMethod(0))
  await dispatch(addPayment({ paymentValue: 248 }))
  expect(sale().paymentList).toMatchObject([{ value: 248, shares: [{}, {}] }])
  const money = await readOrderMoney('morning', sale())
  expect(sumBy(money, ({ amount }) => amount)).toBe(248)
})

test('what an operator was paid for a comanda that the next one finishes is named in both closings', async () => {
  const { open, fill, dispatch } = await openCashierWithComandas()
  await dispatch(saveSettings({ cashier: { enableOperatorChange: true } }))
  for (const iduser of ['ana', 'bia']) {
    await db.table('cashiercontrol').add({ idcashiercontrol: iduser, opened: new Date(), created: new Date(), iduser })
  }
  await open('12')
  // Paid in full, and refused by the tax office: the comanda has not heard of it.
  const paid = { idcashiercontrol: 'ana', idcashierpayment: 'payment', idpresale: 'comanda-12' }
  await fill({ paymentList: [makePayment({ ...paid, value: 246.9 })] })
  storage.setItem('loggedUser', JSON.stringify({ ...getLoggedUser(), iduser: 'bia' }))
  expect(await dispatch(finalizeSale())).toBe(true)
  expect(await readOrderMoney('ana')).toEqual([{ ...kept, amount: 246.9, reason: 'taken' }])
  expect(await readOrderMoney('bia')).toEqual([{ ...kept, amount: 246.9, reason: 'counted' }])
})

test('a customer whose comanda was paid in this drawer alone does not wait for a look at what it was before', async () => {
  const { sale, dispatch, getState, openShift, pay } = await openCashierWithComandas()
  await openShift('morning')
  await pay('12', 60)
  await dispatch(putPreSaleAway())
  await pay('12', 100)
  const reading = vi.fn(row => row)
  db.presale.hook('reading', reading)
  onTestFinished(() => db.presale.hook('reading').unsubscribe(reading))
  await keepFinishedOrders(getState(), sale(), [{ idpresale: 'comanda-12', name: 'Comanda 12' }], 'coupon')
  expect(await readOrderMoney('morning')).toEqual([])
  expect(reading).not.toHaveBeenCalled()
})
