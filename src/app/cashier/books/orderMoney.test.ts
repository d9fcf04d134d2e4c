// @vitest-environment jsdom
import { expect, test } from 'vitest'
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
import { OPERATION_BUDGET, OPERATION_SALE, type SaleOperation } from '@/type/sale'
import { buildCashierReport } from './buildCashierReport'
import { readOrderMoney } from './orderMoney'

/**
 * With `active` and `cashierclose` at 1 a closing counts this method, and type "cash" is what lets
 * `bookPayment` write a negative amount when money goes back.
 */
const CASH = { idpaymentmethod: 'cash', active: 1, name: 'Dinheiro', type: 'cash', allowchange: 1, cashierclose: 1 }

/**
 * Adds no cashier itself: a test calls `openShift` or `comes` before its first payment, or there
 * is no drawer of its own to book into.
 */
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
  const { portal, open, dispatch, getState } = restaurant
  // One line of 246.90 makes the remainders in the tests exact: after 60 and 40, 146.90 is left.
  await portal.records('presale', [{ idpresale: 'comanda-12', products: [makeLine({ price: 246.9 })] }])
  const openShift = async (idcashiercontrol: string) => {
    // Closing what is open first leaves the new shift as the only open one, so later payments
    // can't land in the previous drawer.
    await db.cashiercontrol.toCollection().modify({ closed: new Date() })
    await db.table('cashiercontrol').add({ idcashiercontrol, opened: new Date(), created: new Date(), iduser: 'ana' })
  }
  // Pays at whichever cashier is open at that moment. The tests leave `paymentValue` out where the
  // payment has to cover the rest and finish the comanda.
  const pay = async (comanda: string, paymentValue?: number) => {
    await open(comanda)
    await dispatch(goToPayment())
    await dispatch(selectPaymentMethod(0))
    await dispatch(addPayment({ paymentValue }))
  }
  /** Another operator logs in, with a cashier of his own. */
  const comes = async (iduser: string) => {
    storage.setItem('loggedUser', JSON.stringify({ ...getLoggedUser(), iduser }))
    // The operator's id doubles as the key of the cashier, so an operator who returns finds the
    // same drawer. Unlike `openShift`, this leaves the other cashiers open.
    if (await db.cashiercontrol.get(iduser)) return
    await db.table('cashiercontrol').add({ idcashiercontrol: iduser, opened: new Date(), created: new Date(), iduser })
  }
  // An unknown id also gives an empty list, so an expected `[]` says something only about a shift
  // that was opened before.
  const readMoney = async (idcashiercontrol: string) => {
    const cashier = await db.cashiercontrol.get(idcashiercontrol)
    return cashier ? readOrderMoney(cashier, getState().HelperSettings.cashier) : []
  }
  /** The parts of a closing's paper that name money. */
  const print = async (shift: string) => (await buildCashierReport(getState(), shift, { reportText: true })).join('')
  return { ...restaurant, openShift, pay, comes, readMoney, print }
}

/** The total and the money that a closing names, line by line. */
const findMoney = (paper: string) => {
  // Cuts the paper three times: from the cash summary on, up to the first line made of dashes
  // alone, then from "Total em caixa" on. The lookahead keeps those words in the result. A paper
  // without the summary gives an empty list.
  const [, ofMethod = ''] = paper.split('Resumo: Dinheiro')
  const [lines] = ofMethod.split(/^-+$/m)
  const [, total = ''] = lines.split(/(?=Total em caixa)/)
  // Padding and currency sign shrink to one space, so "Comanda 12:    R$ 60,00" becomes "Comanda
  // 12: 60,00". A blank line turns into `[]`, which `flatMap` drops.
  return total.split('\n').flatMap(line => line.trim().replace(/ +R\$ /, ' ') || [])
}

const kept = { name: 'Comanda 12', idpaymentmethod: 'cash' }

test('what was paid on an open comanda is named where it lies, and where it counts', async () => {
  const { sale, dispatch, openShift, pay, readMoney, print } = await openCashierWithComandas()

  await openShift('morning')
  await pay('12', 60)
  await dispatch(putPreSaleAway())
  await pay('12', 40)
  await dispatch(putPreSaleAway())
  // No document counts the comanda yet, so the shift holds 60 + 40 against a total of 0. Both
  // payments share reason, method and name, and are therefore added up into one entry.
  expect(await readMoney('morning')).toEqual([{ ...kept, amount: 100, reason: 'taken' }])

  await openShift('evening')
  await pay('12', 10)
  // The payment just added is the last of the list; the earlier ones were taken in the morning and
  // must stay.
  dispatch(cancelPayment(sale().paymentList.length - 1))
  await expect.poll(() => sale().saleStatus).toBe('STATUS_WAITING_PAYMENT_METHOD')
  await dispatch(putPreSaleAway())
  // Taken and given back at one drawer, the 10 is worth 0 there, and `explainDifference` drops
  // amounts of 0.
  expect(await readMoney('evening')).toEqual([])

  await pay('12', 146.9)
  await expect.poll(() => db.document.count()).toBe(1)
  // The evening's document counts all 246.90, but 60 + 40 of it lie in the morning's drawer. For
  // these the evening holds 0 and counts 100; its own 146.90 is held and counted alike.
  await expect.poll(() => readMoney('evening')).toEqual([{ ...kept, amount: 100, reason: 'counted' }])
  // The morning is closed by now, yet its paper still has to name the 100: no document of that
  // shift ever counted it.
  expect(await print('morning')).toMatch(/Na gaveta, fora do total:\s+Comanda 12: +R\$ 100,00/)
  expect(await print('evening')).toMatch(/No total, recebido em outro caixa:\s+Comanda 12: +R\$ 100,00/)
})

test('money on a comanda that is merged into another is named once, and counts with it', async () => {
  const { onPortal, dispatch, openShift, pay, readMoney } = await openCashierWithComandas()
  const readPreSale = async (number: string) => (await onPortal(number)) as PreSale | undefined
  await openShift('morning')
  await pay('12', 60)
  await dispatch(putPreSaleAway())
  await dispatch(mergePreSales((await readPreSale('12')) ?? null, (await readPreSale('7')) ?? null))
  await pay('7', 10)
  await dispatch(putPreSaleAway())
  // 60 from before the merge and 10 from after it make one entry of 70. Had the first row kept the
  // name "Comanda 12", grouping by name would give two.
  expect(await readMoney('morning')).toEqual([{ ...kept, name: 'Comanda 7', amount: 70, reason: 'taken' }])

  await pay('7')
  await expect.poll(() => db.document.count()).toBe(1)
  // The same shift took the money and counts it, so held minus counted is 0 for each payment and
  // nothing needs explaining.
  expect(await readMoney('morning')).toEqual([])
})

test('two drawers are explained on paper: a comanda paid in part, a billed budget, a cancelled sale', async () => {
  const { dispatch, fill, pay, comes, print } = await openCashierWithComandas()
  // With operator change a closing counts only the sales of its own operator, which keeps the
  // totals of ana and bia apart.
  await dispatch(saveSettings({ cashier: { enableOperatorChange: true } }))
  // Fills, pays in full and returns the newest document, so it has to be awaited before the next
  // sale starts or the wrong document may come back.
  const finish = async (operation: SaleOperation, price: number) => {
    await fill({ operation, productList: [makeLine({ price })] })
    await dispatch(goToPayment())
    await dispatch(selectPaymentMethod(0))
    await dispatch(addPayment({ paymentValue: price }))
    return (await db.document.orderBy('created').last()) as DocumentRecord
  }
  await comes('ana')
  await pay('12', 60)
  await dispatch(putPreSaleAway())
  const budget = await finish(OPERATION_BUDGET, 35)
  const sold = await finish(OPERATION_SALE, 20)
  await finish(OPERATION_SALE, 5)

  await comes('bia')
  await pay('12')
  // The budget of 35, the sales of 20 and 5, and now the comanda, of which bia took the remaining
  // 186.90.
  await expect.poll(() => db.document.count()).toBe(4)
  await dispatch(billBudget(budget))
  // No payment is added here: the 35 that ana took for the budget covers the sale that bills it,
  // and so counts at bia's cashier.
  expect(await dispatch(finalizeSale())).toBe(true)
  const billing = await db.document.orderBy('created').last()
  await dispatch(cancelFinishedDocument(sold, null))

  // `nameOrder` books "Orçamento"; the paper is expected to show it without the cedilla.
  const names = [`Orcamento ${budget.document_number}`, `NFC-e ${sold.document_number}`]
  // Only the sale of 5 counts for ana. The comanda and the budget count elsewhere or not at all,
  // and the 20 is cancelled, but the notes are still with her: 5 + 60 + 20 + 35 = 120 in the
  // drawer.
  expect(findMoney(await print('ana'))).toEqual([
    'Total em caixa: 5,00',
    ...['Na gaveta, fora do total:', 'Comanda 12: 60,00', `${names[1]}: 20,00`, `${names[0]}: 35,00`],
  ])
  // 246.90 + 35 = 281.90 is counted. Of that, 60 + 35 never reached this drawer and 20 left it for
  // the cancelled sale, so 166.90 lies there: the 186.90 bia took, less 20.
  expect(findMoney(await print('bia'))).toEqual([
    'Total em caixa: 281,90',
    ...['No total, recebido em outro caixa:', 'Comanda 12: 60,00', `NFC-e ${billing?.document_number}: 35,00`],
    ...['Devolvido aqui, recebido em outro caixa:', `${names[1]}: 20,00`],
  ])
})

test('of a card that another operator gives back, the slip is named where it lies', async () => {
  const { dispatch, fill, comes, readMoney } = await openCashierWithComandas()
  await dispatch(saveSettings({ cashier: { enableOperatorChange: true } }))
  await comes('ana')
  const card = makePayment({ idpaymentmethod: 'card', type: 'credit-card', value: 20 })
  // `bookPayment` skips a payment without an id or a taker, so both are set by hand here; distinct
  // ids give each payment its own page.
  const paymentList = [makePayment({ value: 50 }), card].map((payment, index) => ({
    ...payment,
    ...{ idcashierpayment: `${index}`, idcashiercontrol: 'ana' },
  }))
  await fill({ productList: [makeLine({ price: 70 })], paymentList })
  expect(await dispatch(finalizeSale())).toBe(true)
  const [document] = await db.document.toArray()
  await comes('bia')
  await dispatch(cancelFinishedDocument(document, null))
  const cash = { name: `NFC-e ${document.document_number}`, idpaymentmethod: 'cash', amount: 50 }
  const slip = { ...cash, idpaymentmethod: 'card', amount: 20, reason: 'taken' }
  expect(await readMoney('ana')).toEqual([{ ...cash, reason: 'taken' }, slip])
  // Bia's cash row is 0 - 50 = -50, which reads as paid back. For the card the same sum gives -20,
  // but it is raised to 0, so no entry appears.
  expect(await readMoney('bia')).toEqual([{ ...cash, reason: 'paid-back' }])
})

// Each row lists reason and amount expected per operator. When ana finishes, held and counted are
// both 248; when bia does, ana holds 248 uncounted and bia counts 248 she doesn't hold.
test.each([
  { name: 'the operator who took it', finisher: 'ana', ana: [], bia: [] },
  { name: 'the next one', finisher: 'bia', ana: [['taken', 248]], bia: [['counted', 248]] },
])('one payment of two comandas is explained when $name finishes both', async ({ finisher, ana, bia }) => {
  const { open, sale, dispatch, comes, readMoney } = await openCashierWithComandas()
  await dispatch(saveSettings({ cashier: { enableOperatorChange: true } }))
  await comes('ana')
  for (const number of ['7', '12']) await open(number)
  const pay = async (paymentValue: number) => {
    await dispatch(goToPayment())
    await dispatch(selectPaymentMethod(0))
    await dispatch(addPayment({ paymentValue }))
  }
  // More than the 246.90 of comanda 12, so the payment has to be split over both comandas.
  await pay(248)
  expect(sale().paymentList).toMatchObject([{ value: 248, shares: [{}, {}] }])
  await comes(finisher)
  await pay(sale().totalRemaining)
  await expect.poll(() => db.document.count()).toBe(1)
  // The parts of the payment may stand under two comanda names, so the amounts are added up. The
  // reason comes from the first entry alone, which is enough while all entries have the same one.
  const readAmounts = async (operator: string) => {
    const money = await readMoney(operator)
    return money.length > 0 ? [[money[0].reason, sumBy(money, ({ amount }) => amount)]] : []
  }
  expect([await readAmounts('ana'), await readAmounts('bia')]).toEqual([ana, bia])
})

test('an ordinary sale, cancelled or not, writes nothing into the book', async () => {
  const { dispatch, fill, openShift } = await openCashierWithComandas()
  await openShift('morning')
  // Two sales of the same line, paid with different amounts; the second one is cancelled below.
  for (const paymentValue of [10, 50]) {
    await fill({ productList: [makeLine()] })
    await dispatch(goToPayment())
    await dispatch(selectPaymentMethod(0))
    await dispatch(addPayment({ paymentValue }))
  }
  const [, document] = await db.document.toArray()
  await dispatch(cancelFinishedDocument(document, null))
  // Taker and counter are the same cashier. On cancelling, the worth is 0, no other drawer holds
  // anything and no page exists, so `bookPayment` returns before it writes.
  expect(await db.drawerpayment.count()).toBe(0)
})
