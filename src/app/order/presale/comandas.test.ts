// @vitest-environment jsdom

import { expect, onTestFinished, test } from 'vitest'
import { buildPreSalePrintout } from '@/device/printout/buildPreSalePrintout'
import { db } from '@/helper/Database/database'
import { sumBy } from '@/helper/Function/lists'
import { formatNumber } from '@/helper/Function/numbers'
import { sleep } from '@/helper/Function/sleep'
import { loadCustomerLastPurchases } from '@/order/customerOrder/customerLastPurchases'
import { listPreSales } from '@/order/portal/listPreSales'
import { readWholePreSale } from '@/order/portal/readPreSaleAnswers'
import { requestTableService } from '@/order/table/callWaiter'
import { cancelCustomerName, confirmCustomerName } from '@/payment/customer/customerName'
import { confirmFidelityCpfCnpj } from '@/payment/customer/fidelityCpfCnpj'
import { addPayment } from '@/payment/entry/addPayment'
import { cancelPayment } from '@/payment/entry/cancelPayment'
import { selectPaymentMethod } from '@/payment/entry/selectPaymentMethod'
import { cancelOpenSale } from '@/sale/engine/cancellation/cancelOpenSale'
import { confirmCustomerCpfCnpj } from '@/sale/engine/customer/customerCpfCnpj'
import { applySaleDiscount } from '@/sale/engine/discount/applySaleDiscount'
import { putPreSaleAway } from '@/sale/engine/document/savePreSaleAndReset'
import { checkRestoredSaleDuplicates } from '@/sale/engine/guard/duplicateSale'
import { makeLine, makePayment } from '@/sale/engine/openTestSale'
import { backToProductsFromPayment } from '@/sale/engine/payment/backToProductsFromPayment'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { applyReturnableVoucher } from '@/sale/engine/promotion/applyReturnableVoucher'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { handleSaleKeyPress } from '@/sale/input/handleSaleKeyPress'
import { selectProduct } from '@/sale/item/selectProduct'
import { searchPreSales } from '@/sale/screen/presale/searchPreSales'
import { getLineAmounts } from '@/sale/screen/summary/lineAmounts'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { moveSurchargeOffCancelledLines } from '@/sale/totals/moveSurchargeOffCancelledLines'
import { applyAutomaticServiceFee } from '@/sale/totals/serviceFee'
import { toCents } from '@/sale/totals/splitCents'
import { clearSaleScreen } from '@/settings/dialog/clearMemory'
import { hurry } from '@/sync/openTestTerminal'
import { reconcileOfflinePresales } from '@/sync/upload/reconcileOfflinePresales'
import { finalizeSiTefPendingTransactions } from '@/tef/siTef/finalizeSiTefPendingTransactions'
import { startTefTransaction } from '@/tef/startTefTransaction'
import type { TefCardResult } from '@/tef/TefCardResult'
import { getTefPending, markTefPendingReturned } from '@/tef/tefPending'
import type { SettingsPatch } from '@/type/HelperSettings'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { PreSale } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { startCardTerminal } from '../../../../standins/card'
import { stubShell } from '../../../../standins/shell/stubShell'
import { closePaidPreSales } from './closePaidPreSales'
import { cancelSelectedPreSale } from './deletePreSale'
import { insertPreSale } from './insertPreSale'
import { loadPreSale } from './loadPreSale'
import { movePreSale } from './movePreSale'
import { openRestaurant } from './preSaleFixture'
import { increasePreSaleProduct, insertPreSaleProduct } from './preSaleProducts'
import { printBill, printPreSale } from './printPreSale'
import { savePreSale } from './savePreSale'
import { setPreSalePlace } from './setPreSalePlace'
import { startPreSaleItemEntry } from './startPreSaleItemEntry'
import { togglePreSaleSurchargeWaiver } from './togglePreSaleSurchargeWaiver'
import { updateServiceRequest } from './updateServiceRequest'

/**
 * With this setting a comanda can be opened from its local copy and paid while the Portal does not
 * answer.
 */
const OFFLINE = { settings: { general: { allowOfflinePresalePayment: true } } }
const COLLECTOR = { settings: { general: { saleModel: is.SALEMODEL_PRESALECOLLECTOR } } } as const
const NETWORK_PRINTER = { active: true, model: 'escpos', connection: 'network', address: '127.0.0.1' } as const
const TWELVE = { idpresale: 'comanda-12', identificator: '12', presaletype: 'default' }
/**
 * Two cans at 4.50 and one rice at 10 make the 19 that comanda 12 costs in most of these tests.
 * Comanda 7 holds one juice at 10.
 */
const LINES_OF_TWELVE = ['2 refrigerante-lata', '1 arroz-5kg']

test('each comanda of a joined bill is saved with its own lines, and the first guest stays the customer', async () => {
  const { portal, open, sale, fill, dispatch, productsOnPortal, onPortal, dialog } = await openRestaurant()
  const guests = {
    7: {
      customername: 'João',
      customercpfcnpj: '248.153.602-94',
      note: 'Aniversário',
      // No user of this checkout.
      iduserseller: 'zeca',
      usersellername: 'Zeca',
      place: '4',
    },
    12: { customername: 'Rita', customercpfcnpj: null, note: 'Alergia a camarão', iduserseller: 'caio', place: null },
  }
  await portal.records(
    'presale',
    Object.entries(guests).map(([number, guest]) => ({ idpresale: `comanda-${number}`, ...guest })),
  )
  await open('7')
  await fill({ productList: [...sale().productList, makeLine({ idproduct: 'before' })] })
  await open('12')
  // Opening a comanda that is already on the bill must not bring its lines in again; the total
  // below would show it.
  await open('12')
  await fill({ productList: [...sale().productList, makeLine({ idproduct: 'after' })] })
  // Two saves at once: the second must not take the new stamp left by the first for somebody
  // else's change and open a dialog.
  await Promise.all([dispatch(savePreSale()), dispatch(savePreSale())])

  expect(dialog()).toBeUndefined()
  // 10 + 10 on the first comanda and 19 + 10 on the second. The customer comes from the comanda
  // opened first, even though the second one names another guest.
  expect(sale()).toMatchObject({ totalFinal: 49, customerCpfCnpj: '248.153.602-94', customerName: 'João' })
  expect(sale().userSeller).toEqual({ iduser: 'zeca', name: 'Zeca' })
  expect(await productsOnPortal('7')).toEqual(['1 suco', '1 before'])
  expect(await productsOnPortal('12')).toEqual([...LINES_OF_TWELVE, '1 after'])
  // The notes, sellers and places of both are compared as well: joining them for one payment must
  // not copy the first guest's data onto the second comanda.
  for (const [number, guest] of Object.entries(guests)) expect(await onPortal(number)).toMatchObject(guest)
})

test("a reseller's waiting sale keeps its prices, and what is added to it costs him no more than his list says", async () => {
  const { portal, sale, dispatch, dialog } = await openRestaurant({
    settings: { pricelist: { active: true } },
    records: {
      product: [{ idproduct: 'rice', name: 'Arroz', active: 1, price: 60 }],
      pricelistproduct: [{ idpricelistproduct: 'p', idpricelist: 'atacado', idproduct: 'rice', price: 50 }],
    },
  })
  await portal.records('customer', [{ idcustomer: 'joana', idpricelist: 'atacado' }])
  const waiting = { idpresale: 'espera', identificator: '1', presaletype: 'wait', idcustomer: 'joana' }
  // The 55 lies between the shelf price of 60 and the list price of 50, so any recalculation of
  // the waiting line would be visible.
  await portal.records('presale', [{ ...waiting, customername: 'Joana Alves', products: [makeLine({ price: 55 })] }])
  await dispatch(loadPreSale({ ...waiting, customername: 'Joana Alves' }))
  expect(sale()).toMatchObject({ customerId: 'joana', totalFinal: 55 })
  // Going to the payment and back passes through the steps that may price the sale anew; the
  // agreed 55 has to survive them.
  await dispatch(goToPayment())
  await dispatch(backToProductsFromPayment())
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, totalFinal: 55 })
  await dispatch(selectProduct((await db.product.get('rice')) ?? null))
  // The added rice costs the 50 of his list: 55 + 50 = 105.
  expect(sale()).toMatchObject({ productList: [{ price: 55 }, { price: 50 }], totalFinal: 105 })

  // Read again, it waits for nobody's list: a power cut would take what was entered since the last save.
  await portal.records('presale', [{ idpresale: 'espera', update: 'other' }])
  await dispatch(savePreSale())
  // The second button reloads the comanda after the refused save. The rice that was not yet on the
  // Portal must come through this at its price of 50.
  await dialog()?.buttons[1]?.onClick?.()
  expect(sale()).toMatchObject({ customerPriceListId: 'atacado', totalFinal: 105 })
  // One request for the customer in the whole test: the reload uses the price list already known
  // instead of asking again, which could hold up the screen while lines are unsaved.
  expect(await portal.calls('/customer')).toHaveLength(1)
})

test.each(['his number', 'his record'])(
  'a reseller who gives his CPF pays no shelf price for what a waiter added: the sale has %s',
  async known => {
    const { portal, open, sale, fill, dispatch } = await openRestaurant({
      settings: { pricelist: { active: true } },
      records: {
        product: [{ idproduct: 'rice', name: 'Arroz', active: 1, price: 60 }],
        pricelistproduct: [{ idpricelistproduct: 'p', idpricelist: 'atacado', idproduct: 'rice', price: 50 }],
      },
    })
    const joana = { idcustomer: 'joana', cpfcnpj: '24815360294', status: 'active', idpricelist: 'atacado' }
    await portal.records('customer', [joana])
    // Three prices that somebody has agreed on: one edited by hand, one with a discount, and one
    // that simply differs from the shelf price of 60. A price list may not replace any of them.
    const agreed = [{ price: 70, price_before_manual_edit: 60 }, { price: 60, total_discount: 5 }, { price: 55 }]
    const products = [{ price: 60 }, ...agreed].map(makeLine)
    await portal.records('presale', [{ idpresale: 'comanda-7', customercpfcnpj: '248.153.602-94', products }])
    await open('7')
    // In this variant the sale also holds the full customer record, so that entering the same CPF
    // again identifies nobody new. The lines must be priced all the same.
    if (known === 'his record') await fill({ selectedCustomer: joana })
    expect(sale().customerPriceListId).toBe('atacado')
    await dispatch(confirmCustomerCpfCnpj(joana.cpfcnpj))
    // The plain 60 becomes 50; the other three stay as agreed.
    expect(sale().productList.map(({ price }) => price)).toEqual([50, 70, 60, 55])
  },
)

test('a guest who gives no name is asked once; Esc closes the comanda', async () => {
  const { open, sale, dispatch } = await openRestaurant({ settings: { presale: { askCustomerName: 'presale' } } })
  await open('12')
  expect(sale().saleStatus).toBe(is.STATUS_WAITING_CUSTOMER_NAME)
  // Leaving the question is not an answer: the comanda is closed, and opening it again asks once
  // more.
  await dispatch(cancelCustomerName())
  expect(sale()).toMatchObject({ selectedPreSale: null, totalFinal: 0 })
  await open('12')
  // An empty name is an answer. The sale moves on to the products with its total of 19.
  await dispatch(confirmCustomerName(''))
  expect(sale()).toMatchObject({ saleStatus: is.STATUS_WAITING_PRODUCT, totalFinal: 19 })
})

// Both settings together are needed for the sale to remain a budget. With `keepOnlyBudgetWorking`
// alone, or neither of them, opening the comanda turns the operation back into a sale.
test.each([
  { budget: {}, operation: is.OPERATION_SALE },
  { budget: { keepOnlyBudgetWorking: true }, operation: is.OPERATION_SALE },
  { budget: { keepOnlyBudgetWorking: true, enablePayment: true }, operation: is.OPERATION_BUDGET },
])('a comanda opened after a budget is paid for: with $budget as $operation', async ({ budget, operation }) => {
  const { open, sale, fill } = await openRestaurant({ settings: { budget: { active: true, ...budget } } })
  // The state that a preceding budget leaves behind, set before the comanda is opened.
  await fill({ operation: is.OPERATION_BUDGET })
  await open('7')
  expect(sale()).toMatchObject({ operation, totalFinal: 10 })
})

test('where one key saves and makes a budget, it saves a comanda paid in part', async () => {
  const { open, sale, fill, dispatch } = await openRestaurant({ settings: { budget: { active: true } } })
  await open('7')
  await dispatch(goToPayment())
  await fill({ paymentList: [makePayment({ value: 4 })] })
  // The same key could also make a budget. With a comanda open it must save it, and a payment
  // already taken may not lead to an error.
  await dispatch(handleSaleKeyPress({ keyAction: 'SAVE_PRESALE' }))
  await expect.poll(() => [sale().interactiveError, sale().selectedPreSale]).toEqual(['', null])
  await open('7')
  // Opened again it is an ordinary sale: 10 less the 4 paid leaves 6.
  expect(sale()).toMatchObject({ operation: is.OPERATION_SALE, totalRemaining: 6 })
})

test('a voucher for bottles is used up with the comanda that it paid a part of, and pays no second one', async () => {
  const { portal, open, sale, fill, dispatch } = await openRestaurant()
  const voucher = { sequential: '77', idproduct: 'crate', quantity: 1, movetype: 'in', used: 0, returned: 0, price: 2 }
  await portal.records('returnablecontrol', [{ idreturnablecontrol: 'r', ...voucher }])
  await open('7')
  // The juice is given a returnable crate, since a voucher for crates can only count against a
  // line that has one.
  await fill({ productList: sale().productList.map(line => ({ ...line, idproductreturnable: 'crate' })) })
  await dispatch(goToPayment())
  await dispatch(applyReturnableVoucher('77'))
  await fill({ paymentList: [makePayment({ value: 4 })] })
  await dispatch(putPreSaleAway())
  await open('7')
  // 10 - 2 for the voucher - 4 paid = 4. The voucher comes back with the comanda as used, so its
  // quantity of one cannot be redeemed again.
  expect(sale()).toMatchObject({ totalRemaining: 4, returnableProductList: [{ idproduct: 'crate', used: 1 }] })
})

test('cashback that a guest who has left paid a comanda with stays, also by way of its items', async () => {
  const { open, sale, dispatch, portal } = await openRestaurant()
  // The cashback is already on the Portal when the comanda opens, and this sale has no identified
  // customer to whom it could belong.
  const payments = [makePayment({ type: 'cashback', value: 9 })]
  await portal.records('presale', [{ idpresale: 'comanda-12', payments }])
  await open('12')
  await dispatch(goToPayment())
  await dispatch(backToProductsFromPayment())
  // 19 - 9 = 10. Going back to the products must not drop the payment merely because its customer
  // is not present.
  expect(sale()).toMatchObject({ totalFinal: 19, totalRemaining: 10 })
})

test('reloading after a refused save takes the Portal’s lines and keeps the money taken here', async () => {
  const { portal, open, sale, fill, dispatch, dialog } = await openRestaurant()
  await open('12')
  await fill({ paymentList: [makePayment({ value: 5, idpresale: 'comanda-12' })] })
  // A foreign stamp and other lines: the save that follows is refused instead of overwriting them.
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'other', products: [makeLine({ price: 30 })] }])
  await dispatch(savePreSale())
  expect(dialog()?.title).toBe('Falha ao gravar comanda')
  await dialog()?.buttons[1]?.onClick?.()
  // The lines come from the Portal, 30 in all, and the 5 received here still count: 25 remain. The
  // sale also takes over the new stamp, without which its next save would be refused again.
  expect(sale()).toMatchObject({ totalFinal: 30, totalRemaining: 25, selectedPreSale: { update: 'other' } })
})

const COFFEE = makeLine({ idproduct: 'coffee', price: 7 })
const JUICE = makeLine({ idproduct: 'juice', price: 3 })
const COMBO = { comboInstanceUuid: 'combo', idproductcombo: 'lunch', comboQuantity: 1, comboDiscount: 2 }
type Lines = SaleProduct[]
type ChangeLines = (read: Lines) => Lines
// `enter` is what the cashier does to the lines that were read, `elsewhere` what the Portal holds
// by the time of the save. The total must contain both changes, each of them once.
test.each<{ what: string; ordered?: Lines; enter: ChangeLines; elsewhere: ChangeLines; total: number }>([
  {
    what: 'a coffee, beside a waiter’s juice',
    // 19 + 7 + 3 = 29.
    enter: read => [...read, COFFEE],
    elsewhere: read => [...read, JUICE],
    total: 29,
  },
  {
    what: 'a third can of two',
    // Only the third can is new here: 3 x 4.50 + 10 + 3 = 26.50. The default value in the
    // destructuring is there for an empty list.
    enter: ([cans = COFFEE, ...others]) => [{ ...cans, quantity: 3 }, ...others],
    elsewhere: read => [...read, JUICE],
    total: 26.5,
  },
  {
    what: 'a third can, where two were paid at another checkout',
    // The two cans and the rice are gone because they were paid elsewhere. Of the line of three
    // only one can is left to charge: 4.50 + 7 + 3 = 14.50.
    enter: ([cans = COFFEE, ...others]) => [{ ...cans, quantity: 3 }, ...others, COFFEE],
    elsewhere: () => [JUICE],
    total: 14.5,
  },
  {
    what: 'a second combo, as cheap as the first',
    ordered: [makeLine({ ...COMBO, price: 12, total_discount: 2, unit_discount: 2 })],
    // The discount has to grow with the quantity: 2 x 12 - 4 = 20, and the juice makes 23. With
    // the discount of a single combo it would be 25.
    enter: lines =>
      lines.map(line => ({ ...line, quantity: 2, comboQuantity: 2, comboDiscount: 4, total_discount: 4 })),
    elsewhere: read => [...read, JUICE],
    total: 23,
  },
  {
    what: 'once, where only the answer of its save was lost',
    // The Portal already holds the third can and the coffee, because the save arrived and only its
    // answer did not. Adding them again on reload would charge them twice; correct is 13.50 + 10 +
    // 7 + 3 = 33.50.
    enter: ([cans = COFFEE, ...others]) => [{ ...cans, quantity: 3 }, ...others, COFFEE],
    elsewhere: ([cans = COFFEE, ...others]) => [{ ...cans, quantity: 3 }, ...others, COFFEE, JUICE],
    total: 33.5,
  },
])(
  'what the cashier has just entered is charged behind "Recarregar", too: $what',
  async ({ ordered, enter, elsewhere, total }) => {
    const { portal, open, sale, fill, dispatch, dialog } = await openRestaurant()
    if (ordered) await portal.records('presale', [{ idpresale: 'comanda-12', products: ordered }])
    await open('12')
    const read = sale().productList
    await fill({ productList: enter(read) })
    // Both sides start from the same lines as read, so that unchanged lines keep their identity
    // and only real changes differ.
    await portal.records('presale', [{ idpresale: 'comanda-12', update: 'other', products: elsewhere(read) }])
    await dispatch(savePreSale())
    await dialog()?.buttons[1]?.onClick?.()
    expect(sale().totalFinal).toBe(total)
    // Saved and opened again, it still is.
    await dispatch(putPreSaleAway())
    // The round trip shows that the merged lines were stored, and not just displayed after the
    // reload.
    await open('12')
    expect(sale().totalFinal).toBe(total)
  },
)

test('a part that another checkout has counted does not pay once more what was ordered since', async () => {
  const { portal, open, sale, fill, dispatch, dialog } = await openRestaurant()
  await open('12')
  // Two payments with ids of their own. The first will be saved on the Portal, the second is still
  // known to this checkout alone.
  const [saved, taken] = [5, 3].map(value =>
    makePayment({ value, idpresale: 'comanda-12', idcashierpayment: `${value}` }),
  )
  await fill({ paymentList: [saved ?? makePayment()] })
  await dispatch(savePreSale())
  // The rest was paid there, and a coffee came meanwhile.
  const coffee = { update: 'other', products: [makeLine({ price: 10 })], payments: [] }
  // The empty payment list says that the earlier 5 were used up with the lines that are gone. They
  // must not count towards the new coffee.
  await portal.records('presale', [{ idpresale: 'comanda-12', ...coffee }])
  await fill({ paymentList: [saved, taken].flatMap(payment => payment ?? []) })
  await dispatch(savePreSale())
  await dialog()?.buttons[1]?.onClick?.()
  // Only the 3 that the Portal has never seen remain: 10 - 3 = 7.
  expect(sale()).toMatchObject({ totalFinal: 10, totalRemaining: 7, paymentList: [{ value: 3 }] })
})

// The coffee of 20 and the untouched juice of 10 make 30. A payment that lay wholly on comanda 12
// is gone with its old lines; of a shared one, the 2 that fell to comanda 7 still count, which
// leaves 28.
test.each([
  { what: 'a payment', shares: undefined, totalRemaining: 30 },
  {
    what: 'its part of a payment',
    shares: [
      { idpresale: 'comanda-7', value: 2, earned: 0 },
      { idpresale: 'comanda-12', value: 3, earned: 0 },
    ],
    totalRemaining: 28,
  },
])('nor does $what of a joined comanda', async ({ shares, totalRemaining }) => {
  const { portal, open, sale, fill, dispatch, dialog } = await openRestaurant()
  await open('7')
  await open('12')
  const paid = { value: 5, idpresale: 'comanda-12', idcashierpayment: 'paid', shares }
  // The payment names comanda 12, where the other checkout will use it up; `shares`, where given,
  // splits the 5 into 2 and 3.
  await fill({ paymentList: [makePayment(paid)] })
  await dispatch(savePreSale())
  const coffee = { update: 'other', products: [makeLine({ price: 20 })], payments: [] }
  await portal.records('presale', [{ idpresale: 'comanda-12', ...coffee }])
  await dispatch(savePreSale())
  await dialog()?.buttons[1]?.onClick?.()
  expect(sale()).toMatchObject({ totalFinal: 30, totalRemaining })
})

test.each([
  { what: 'a beer of its own', bring: (lines: SaleProduct[]) => [...lines, makeLine({ idproduct: 'beer' })] },
  {
    what: 'one more can',
    // Both sides change the same line from two to three. The contents then look alike although two
    // cans were brought, so equality of the lines cannot prove that nothing happened.
    bring: ([cans, ...others]: SaleProduct[]) => [{ ...(cans ?? makeLine()), quantity: 3 }, ...others],
  },
])('what a waiter brings while the cashier enters the same, $what, is not overwritten', async ({ bring }) => {
  const { portal, open, sale, fill, dispatch, dialog, productsOnPortal } = await openRestaurant()
  await open('12')
  const lines = sale().productList
  // `bring` is called separately for the cashier and for the waiter: these are two deliveries and
  // not one seen twice.
  await fill({ productList: bring(lines) })
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', products: bring(lines) }])
  // Read before the save, because the expectation is that the Portal's lines do not change at all.
  const brought = await productsOnPortal('12')
  await dispatch(savePreSale())
  expect([dialog()?.title, await productsOnPortal('12')]).toEqual(['Falha ao gravar comanda', brought])
})

test('a comanda that is opened once more is not saved over what a waiter added before that', async () => {
  const { portal, open, dispatch, dialog, productsOnPortal } = await openRestaurant()
  await open('12')
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', products: [makeLine()] }])
  // The presale passed in carries the waiter's newer stamp while the sale still shows the old
  // lines. If that stamp were adopted, the save would pass as up to date and delete the waiter's
  // line.
  await dispatch(loadPreSale({ ...TWELVE, update: 'waiter' }, true))
  await dispatch(savePreSale())
  expect([dialog()?.title, await productsOnPortal('12')]).toEqual(['Falha ao gravar comanda', ['1 rice']])
})

test('a surcharge that the Portal tells as text stays whole when its lines are cancelled', async () => {
  const { portal, open, sale, fill } = await openRestaurant()
  // Amounts as text: adding them without conversion would string them together instead of summing
  // them.
  const surcharge = { total_surcharge: '2.00', prorated_surcharge: '2.00', prorated_surcharge_percent: false }
  const products = [1, 2, 3].map(() => ({ ...makeLine(), ...surcharge }))
  await portal.records('presale', [{ idpresale: 'comanda-12', products }])
  await open('12')
  // The lines are cancelled one after the other, so the part moved by the first step has to be
  // moved on by the second.
  for (const gone of [0, 1]) {
    const lines = sale().productList.map((line, index) => (index === gone ? { ...line, cancelled: true } : line))
    await fill({ productList: moveSurchargeOffCancelledLines(lines, [gone]) })
  }
  // The last line costs 10 and now carries all three surcharges: 10 + 3 x 2 = 16.
  expect(sale().totalFinal).toBe(16)
})

test('a discount that another checkout gave on a line is not overwritten', async () => {
  const { portal, open, dispatch, dialog, onPortal } = await openRestaurant()
  await open('12')
  const [first, ...others] = ((await onPortal('12'))?.products ?? []) as SaleProduct[]
  // Product, quantity and price are as before; the discount alone differs. A check that looked at
  // quantities only would miss it.
  const products = [{ ...first, total_discount: 2, unit_discount: 1 }, ...others]
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'other', products }])
  await dispatch(savePreSale())
  expect([dialog()?.title, (await onPortal('12'))?.products]).toMatchObject(['Falha ao gravar comanda', products])
})

test('one more unit from a waiter’s pad gets no second discount', async () => {
  const { portal, open, sale } = await openRestaurant()
  // The discount was given for a single unit, and the pad raised only the quantity.
  // `total_discount` is what counts.
  const line = { ...makeLine({ price: 10 }), unit_discount: 1, total_discount: 1 }
  await portal.records('presale', [{ idpresale: 'comanda-12', products: [{ ...line, quantity: 2 }] }])
  await open('12')
  // 2 x 10 - 1 = 19, both for the sale and for the amount shown on the line. Multiplying the unit
  // discount by two would give 18.
  expect([sale().totalFinal, sale().productList.map(item => getLineAmounts(item).total)]).toEqual([19, [19]])
})

test('"Recarregar" does nothing to the next guest’s sale', async () => {
  const { portal, open, sale, fill, dispatch, dialog } = await openRestaurant()
  await open('12')
  // Both attempts to save are answered with 404, so the failure reaches the cashier.
  await portal.script({ path: '/presale/update', times: 2, status: 404, message: '<b>foi-se</b>' })
  await dispatch(savePreSale())
  // The Portal's message is shown as text; its markup must not become part of the dialog.
  expect(dialog()?.text).toBe('&lt;b&gt;foi-se&lt;/b&gt;')
  await dispatch(resetSaleState())
  await fill({ productList: [makeLine()] })
  // The dialog still belongs to the sale before. Its button has to notice that another sale is
  // open now, or the comanda would be loaded into the next guest's products.
  await dialog()?.buttons[1]?.onClick?.()
  expect(sale()).toMatchObject({ totalFinal: 10, selectedPreSale: null })
})

test.each([
  { way: 'giving up the changes', leave: () => cancelOpenSale(null) },
  { way: 'clearing the sale screen', leave: clearSaleScreen },
])('$way takes back only the payments made since; a paid comanda is not deleted', async ({ leave }) => {
  const { portal, open, sale, fill, dispatch, dialog, onPortal } = await openRestaurant()
  const card = makePayment({ idpaymentmethod: 'card', value: 4, tefmodel: 'sitef', card_nsu: '77' })
  // This card payment was on the comanda before the sale began and may not be touched by anything
  // below.
  await portal.records('presale', [{ idpresale: 'comanda-12', payments: [card] }])
  await open('12')
  await fill({ paymentList: [...sale().paymentList, makePayment({ value: 5, idpresale: 'comanda-12' })] })
  await dispatch(savePreSale())
  // Deleting is refused while payments are on the comanda, since the money would lose its record.
  await dispatch(cancelSelectedPreSale())
  expect(dialog()?.text).toBe('Cancele os pagamentos lançados antes de excluir a comanda.')
  expect((await onPortal('12'))?.payments).toHaveLength(2)

  await dispatch(leave())
  expect(sale().selectedPreSale).toBeNull()
  // The 5 taken by this sale are gone and the earlier card payment of 4 is left, with its NSU. The
  // total shows that the lines were not changed.
  expect(await onPortal('12')).toMatchObject({ totalpresale: 19, payments: [{ value: 4, card_nsu: '77' }] })
})

test('giving up the changes takes back what the way to the payment saved, and not what a waiter has added since', async () => {
  const { portal, open, sale, fill, dispatch, productsOnPortal, audits } = await openRestaurant()
  await open('12')
  await fill({ productList: [...sale().productList, makeLine({ idproduct: 'coxinha' })] })
  // Going to the payment already saves the coxinha; the explicit save adds a second one. The state
  // to go back to must still be the one before the first save.
  await dispatch(goToPayment())
  await dispatch(savePreSale())
  expect(await productsOnPortal('12')).toEqual([...LINES_OF_TWELVE, '1 coxinha'])
  const products = [...sale().productList, makeLine({ idproduct: 'suco' })]
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', products }])

  await dispatch(cancelOpenSale(null))
  // The coxinha goes with the sale, while the waiter's juice is replayed on the lines from before
  // it.
  expect(await productsOnPortal('12')).toEqual([...LINES_OF_TWELVE, '1 suco'])
  // The record of the cancellation names what this sale had entered, and nothing of the guest's
  // earlier order.
  expect(await audits()).toMatchObject([{ productList: [{ idproduct: 'coxinha' }] }])
})

test('one more can that a waiter brings meanwhile stays in its line when the changes are given up', async () => {
  const { portal, open, sale, dispatch, productsOnPortal } = await openRestaurant()
  await open('12')
  // This save creates the state to go back to, although no line was changed. Without it, giving up
  // would leave the lines alone and the case would not be tested.
  await dispatch(savePreSale())
  const [cans, rice] = sale().productList
  await portal.records('presale', [
    { idpresale: 'comanda-12', update: 'w', products: [{ ...cans, quantity: 3 }, rice] },
  ])
  await dispatch(cancelOpenSale(null))
  // Two cans from before and one added give three in one line. Appended as a separate line of the
  // same identity, the extra can would not be recognised as new by the kitchen.
  expect(await productsOnPortal('12')).toEqual(['3 refrigerante-lata', '1 arroz-5kg'])
})

test('what an earlier sale put away on a comanda stays when a later one is given up', async () => {
  const { portal, open, sale, fill, dispatch, productsOnPortal } = await openRestaurant(OFFLINE)
  await open('12')
  await fill({ productList: [...sale().productList, makeLine({ idproduct: 'coxinha' })] })
  // Putting the comanda away ends the first sale on purpose, so its coxinha belongs to the order
  // from now on.
  await dispatch(putPreSaleAway())
  // The second sale therefore opens from the local copy, which still remembers the state before
  // the first sale. That state bears another sale key and must not be restored.
  await portal.script({ path: '/presale/product/list', status: 503 })
  expect(await dispatch(loadPreSale(TWELVE))).toBe(true)
  expect(sale().preSaleCacheOffline).toBe(true)
  await dispatch(cancelOpenSale(null))
  expect(await productsOnPortal('12')).toEqual([...LINES_OF_TWELVE, '1 coxinha'])
})

test('who has only looked at a comanda cancels nothing', async () => {
  const { portal, open, dispatch, audits } = await openRestaurant()
  const card = makePayment({ idpaymentmethod: 'card', value: 4 })
  await portal.records('presale', [{ idpresale: 'comanda-12', payments: [card] }])
  await open('12')
  await dispatch(cancelOpenSale(null))
  // No cancellation is recorded and no update is sent: the payment came with the comanda, and no
  // line was saved.
  expect([await audits(), await portal.calls('/presale/update')]).toEqual([[], []])
})

test('without the Portal a comanda opens from its copy and can be paid, but not put away', async () => {
  const { portal, open, sale, dispatch, dialog } = await openRestaurant(OFFLINE)
  await open('12')
  // The first opening left the local copy behind; from here on it is the only source.
  await dispatch(resetSaleState())
  await portal.script({ path: '/presale/*', times: 3, status: 503 })
  expect(await dispatch(loadPreSale(TWELVE))).toBe(true)
  let isDone = false
  // The callback is what leads on to the payment. It must run although nothing could be stored on
  // the Portal.
  await dispatch(savePreSale(() => (isDone = true)))
  expect([isDone, sale().preSaleCacheOffline, dialog()]).toEqual([true, true, undefined])
  await dispatch(putPreSaleAway())
  // Putting it away needs the Portal. The refusal keeps the 19 on the screen, where nothing
  // entered is lost.
  expect([sale().totalFinal, dialog()?.title]).toEqual([19, 'Falha ao gravar comanda'])
})

test('lines from the copy do not overwrite what a waiter added since, once the Portal is back', async () => {
  const { portal, open, sale, fill, dispatch, dialog, productsOnPortal } = await openRestaurant(OFFLINE)
  await open('12')
  await dispatch(resetSaleState())
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', products: [makeLine()] }])
  await fill({ preSaleType: 'default' })
  // The list brings the waiter's new stamp, whereas the item request below fails and the lines
  // come from the old copy. New stamp and old lines must not be combined into a save that looks
  // current.
  await dispatch(listPreSales())
  await portal.script({ path: '/presale/product/list', status: 503 })
  await dispatch(loadPreSale(sale().preSaleList[1]))
  await dispatch(savePreSale())
  // The Portal keeps the waiter's single rice.
  expect([dialog()?.title, await productsOnPortal('12')]).toEqual(['Falha ao gravar comanda', ['1 rice']])
})

test('what a sale found on a comanda when it was given up is charged once, also without the line', async () => {
  const { portal, open, sale, dispatch, onPortal } = await openRestaurant(OFFLINE)
  await open('12')
  await dispatch(goToPayment())
  const products = [...sale().productList, makeLine({ idproduct: 'suco' })]
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', products }])
  // Giving up reads the comanda again and stores what it finds, the waiter's juice included, as
  // the new copy.
  await dispatch(cancelOpenSale(null))

  await portal.script({ path: '/presale/product/list', status: 503 })
  await dispatch(loadPreSale(TWELVE))
  // The copy holds the juice too: 19 + 10 = 29.
  expect(sale()).toMatchObject({ totalFinal: 29, preSaleCacheOffline: true })
  // The first attempt to close gets no answer, so the presale is left for the reconciliation.
  await portal.script({ path: '/presale/list', drop: true })
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'sold'))
  await dispatch(reconcileOfflinePresales())
  // The juice was part of the bill and of the copy, so nothing counts as late and the comanda is
  // deleted.
  expect(await onPortal('12')).toBeUndefined()
})

test('what is ordered while a comanda is paid without the line stays in it when the line is back', async () => {
  const { portal, open, sale, fill, dispatch, productsOnPortal } = await openRestaurant(OFFLINE)
  await open('12')
  // Taken before the waiter's order: this bill knows nothing of the juice.
  const { productList: billed, preSaleListForPayment: bill } = sale()
  const products = [...billed, makeLine({ idproduct: 'suco' })]
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', products }])
  await portal.script({ path: '/presale/list', drop: true })
  await dispatch(closePaidPreSales(bill, 'sold'))
  // Waits until the background attempt has used up the dropped connection; otherwise the listing
  // below would receive it.
  await expect.poll(() => portal.calls('/presale/list')).toHaveLength(1)
  await fill({ preSaleType: 'default' })
  // Listing again must not refresh the copy of a paid comanda. If the juice got into it, it would
  // pass for paid and be deleted.
  await dispatch(listPreSales())
  await dispatch(reconcileOfflinePresales())
  expect(await productsOnPortal('12')).toEqual(['1 suco'])
})

test('a budget that is billed on a comanda does not stay there, and open as well', async () => {
  const { open, sale, fill, dispatch, productsOnPortal } = await openRestaurant()
  await open('12')
  // `budgetOringinId` marks the sale as one that bills a budget. Stored on the comanda, the goods
  // would be owed there while the budget is still open.
  await fill({ budgetOringinId: 'budget', productList: [...sale().productList, makeLine()] })
  await dispatch(putPreSaleAway())
  expect(sale().interactiveError).toContain('efetiva um orçamento')
  // The refusal leaves both sides alone: three lines on the screen, two on the Portal.
  expect([sale().productList.length, await productsOnPortal('12')]).toEqual([3, LINES_OF_TWELVE])
})

test('a waiting sale takes its lines to the Portal, and its card charge is no longer pending', async () => {
  const { sale, fill, dispatch, productsOnPortal } = await openRestaurant()
  // The charge is registered as pending first, as it is after a card was taken and before any sale
  // records it.
  markTefPendingReturned({ card_nsu: '77' } as TefCardResult)
  await fill({
    preSaleType: 'wait',
    productList: [makeLine()],
    paymentList: [makePayment({ value: 4, tefmodel: 'paygo', card_nsu: '77' })],
  })
  await dispatch(insertPreSale(false, () => dispatch(putPreSaleAway())))
  // Once the Portal holds the payment the charge has a home, so the pending mark must be gone;
  // otherwise it could still be undone.
  expect([await productsOnPortal('1'), sale().productList, getTefPending()]).toEqual([['1 rice'], [], null])
})

test('a sale that is put aside does not take the number of a comanda that did not open', async () => {
  const { portal, open, sale, fill, dispatch, productsOnPortal } = await openRestaurant({
    settings: { waitsale: { active: true, activePortal: true } },
  })
  const putAside = async (idproduct: string) => {
    await fill({ productList: [makeLine({ idproduct })] })
    await dispatch(handleSaleKeyPress({ keyAction: 'SAVE_PRESALE' }))
    await expect.poll(() => sale().productList).toEqual([])
  }
  await putAside('rice')
  // Opening number 1 fails. The number typed for it must not stay behind in the sale.
  await portal.script({ path: '/presale/insert', status: 503 })
  await open('1')
  await putAside('coffee')
  // The second sale gets a number of its own. With the leftover 1 it would have ended up on, or
  // collided with, the first.
  expect([await productsOnPortal('1'), await productsOnPortal('2')]).toEqual([['1 rice'], ['1 coffee']])
})

test('a card that the Portal counts as paid on a comanda is not undone after a power cut', async () => {
  const card = await startCardTerminal()
  onTestFinished(() => card.close())
  const { open, fill, dispatch, getState } = await openRestaurant({ settings: { tef: card.settings() } })
  await open('12')
  const method = { idpaymentmethod: 'debit', active: 1, name: 'Débito', type: 'debit-card' }
  // A real charge against the simulated terminal, not a made-up payment, so that a pending
  // transaction exists which could be reversed.
  const charged = await startTefTransaction(getState(), dispatch, method, 5)
  await fill({ paymentList: [makePayment({ ...charged, value: 5 })] })
  await dispatch(savePreSale())
  // This is the clean-up after a restart. It would undo a charge that no sale knows of, but the
  // save has tied this one to the comanda.
  await dispatch(finalizeSiTefPendingTransactions())
  // The terminal still has its 5, and no transaction is pending.
  expect([card.charged(), getTefPending()]).toEqual([5, null])
})

test('a restart that finds its sale registered closes the comandas of that sale', async () => {
  const { open, sale, dispatch, onPortal } = await openRestaurant()
  await open('12')
  const registered = { created: new Date(), status: 'active', operation: 'sale', document_number: 8 }
  // The attempt id connects the registered document with the sale on the screen, as after a crash
  // between registering and closing the comandas.
  await db.table('document').add({ ...registered, iddocument: 'paid', sale_attempt_id: sale().saleAttemptId })
  // `true` tells that the sale was found. Its comandas are then closed in the background, hence
  // the poll.
  expect(await dispatch(checkRestoredSaleDuplicates())).toBe(true)
  await expect.poll(() => onPortal('12')).toBeUndefined()
})

test('a bill that the printer did not take is no success', async () => {
  const { dispatch } = await openRestaurant({ settings: { printer: NETWORK_PRINTER } })
  let hasPaper = true
  stubShell(async channel => {
    if (channel === 'print_raw' && !hasPaper) throw new Error('Impressora sem papel.')
  })
  // The result has to follow the printer: the same call succeeds with paper and answers `false`
  // when the shell throws.
  expect(await dispatch(printPreSale('comanda-12'))).toBe(true)
  hasPaper = false
  expect(await dispatch(printPreSale('comanda-12'))).toBe(false)
})

test('a comanda paid here is neither listed nor opened until the Portal knows; then its card starts empty', async () => {
  const { portal, open, sale, fill, dispatch, dialog } = await openRestaurant()
  await open('12')
  // The Portal refuses the deletion, so the comanda is still there although it was paid. The local
  // mark must hide it.
  await portal.script({ path: '/presale/delete', status: 500 })
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  await dispatch(resetSaleState())
  await fill({ preSaleType: 'default' })
  await dispatch(listPreSales())
  // Number 12 is missing from the list, even though the Portal still sends it.
  expect(sale().preSaleList.map(preSale => preSale.identificator)).toEqual(['7', '15', '21'])

  await portal.script({ path: '/presale/reconcile', status: 500 })
  await open('12')
  // Opening first tries to settle the paid comanda. While that fails, showing its lines would
  // invite charging them again.
  expect(dialog()?.text).toBe('Comanda 12 já foi paga neste caixa e aguarda a confirmação do Portal.')
  expect(sale().selectedPreSale).toBeNull()
  await open('12')
  // This time the settlement goes through, and the same number opens without products for the next
  // guest.
  expect(sale()).toMatchObject({ selectedPreSale: { identificator: '12' }, productList: [] })
})

/**
 * The same product at the same price as the cans already on comanda 12, but entered as a line of
 * its own.
 */
const SODA = makeLine({ idproduct: 'refrigerante-lata', product_name: 'LATA', price: 4.5 })
/**
 * Each row names what happened during the payment, how the lines change, and what must be left.
 * Five cans where two were billed leave three; a cancelled line owes nothing, and a new stamp by
 * itself is no order.
 */
const LATE_ORDERS: [string, (lines: SaleProduct[]) => SaleProduct[], string[]][] = [
  ['a new product', lines => [...lines, makeLine({ idproduct: 'suco' })], ['1 suco']],
  ['one more in a line of its own', lines => [...lines, SODA], ['1 refrigerante-lata']],
  ['more in an old line', ([cans = SODA, ...others]) => [{ ...cans, quantity: 5 }, ...others], ['3 refrigerante-lata']],
  ['a cancelled line', lines => [...lines, { ...SODA, cancelled: true }], []],
  ['nothing but a new stamp', lines => lines, []],
]
test.each(LATE_ORDERS)('ordered while the guest pays, %s: only the unpaid stays', async (_name, order, unpaid) => {
  const { portal, open, sale, fill, dispatch, dialog, onPortal, productsOnPortal } = await openRestaurant()
  await open('12')
  await fill({ paymentList: [makePayment({ value: 5 })] })
  await dispatch(savePreSale())
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', products: order(sale().productList) }])
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  // The local copy is removed after the Portal has accepted the change, so an empty table means
  // that the background work is done.
  await expect.poll(() => db.presale.count()).toBe(0)
  expect(await productsOnPortal('12')).toEqual(unpaid)
  const isOpen = unpaid.length > 0
  // If something is left, the comanda stays with an empty payment list, because the 5 belonged to
  // the lines just sold. If nothing is left, there is no comanda any more.
  expect((await onPortal('12'))?.payments).toEqual(isOpen ? [] : undefined)
  // The cashier is told of one late item at most here: the pattern allows no comma, which would
  // separate a second one. Where nothing stays, no dialog may appear.
  await expect
    .poll(() => dialog()?.text ?? '')
    .toMatch(isOpen ? /^Lançado durante o pagamento, ficou na comanda 12, para cobrar: \d x [^,]+$/ : /^$/)
})

test('one more can that a waiter brings while the guest pays for fewer is left to charge', async () => {
  const { portal, open, sale, fill, dispatch, productsOnPortal } = await openRestaurant()
  await open('12')
  const [cans = SODA, ...others] = sale().productList
  // The cashier lowers the cans from two to one and saves that. The waiter's list then has two
  // again, so one was brought after the save.
  await fill({ productList: [{ ...cans, quantity: 1 }, ...others] })
  await dispatch(savePreSale())
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', products: [cans, ...others] }])
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  await expect.poll(() => db.presale.count()).toBe(0)
  // Compared with what was read at the opening, nothing would seem new. The last saved state is
  // the right measure.
  expect(await productsOnPortal('12')).toEqual(['1 refrigerante-lata'])
})

test('a dish that a waiter brings before its comanda is chosen again is left to charge', async () => {
  const { portal, open, sale, dispatch, productsOnPortal } = await openRestaurant()
  await open('12')
  const products = [...sale().productList, makeLine({ idproduct: 'suco' })]
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', products }])
  // Choosing the comanda again while it is open does not take its new lines into the bill. It must
  // not mark them as known either, or the juice would be deleted unpaid.
  await dispatch(loadPreSale(TWELVE, true))
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  await expect.poll(() => db.presale.count()).toBe(0)
  expect(await productsOnPortal('12')).toEqual(['1 suco'])
})

test('a line that this terminal could not read is left to charge', async () => {
  const { portal, sale, dispatch, productsOnPortal } = await openRestaurant({
    settings: { presale: { externalControl: true } },
  })
  const order = { ...TWELVE, presaletype: 'erp' }
  await portal.records('presale', [order])
  await dispatch(loadPreSale(order))
  const unknown = makeLine({ idproduct: undefined, product_code: '99999' })
  await portal.records('presale', [{ ...order, update: 'erp', products: [...sale().productList, unknown] }])
  // The second reading fails on a product code that this terminal does not know. `resetOnError:
  // false` keeps the bill with the lines that were read before.
  expect(await dispatch(loadPreSale(order, false, { resetOnError: false }))).toBe(false)
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  await expect.poll(() => db.presale.count()).toBe(0)
  // What could not be read was not charged, so this one line has to remain on the order.
  expect(await productsOnPortal('12')).toHaveLength(1)
})

test('what another checkout adds to a delivery order while it is paid stays in it', async () => {
  const { portal, open, sale, fill, dispatch, dialog, productsOnPortal } = await openRestaurant()
  await portal.records('presale', [{ idpresale: 'comanda-12', presaletype: 'delivery' }])
  await fill({ preSaleType: 'delivery' })
  await open('12')
  const products = [...sale().productList, makeLine({ idproduct: 'suco' })]
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'other', products }])
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  await expect.poll(() => db.presale.count()).toBe(0)
  expect(await productsOnPortal('12')).toEqual(['1 suco'])
  // The wording follows the type of the presale: a delivery is a "pedido" with its masculine
  // article, whatever the comandas are called.
  await expect.poll(() => dialog()?.text).toContain('ficou no pedido 12, para cobrar: 1 x')
})

test.each([
  { name: 'put away from the payment', key: 'SAVE_PRESALE' as const },
  { name: 'paid at once', key: null },
])('what was added to a comanda is made once when it is $name', async ({ key }) => {
  // With this setting the kitchen is told when the comanda is confirmed, not when its items are
  // entered.
  const presale = { printProductionPlace: 'presale_confirmation' }
  const { portal, open, sale, fill, dispatch, onPortal } = await openRestaurant({ settings: { presale } })
  await portal.records('productionplace', [{ reference: 'cozinha', name: 'Cozinha' }])
  await open('7')
  await fill({ productList: [...sale().productList, makeLine({ idproduct: 'coxinha' })] })
  await dispatch(goToPayment())
  // Going to the payment saves the comanda but is no confirmation yet, so no request exists.
  expect(await portal.records('request')).toEqual([])
  if (key) await dispatch(handleSaleKeyPress({ keyAction: key }))
  else await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  // Put away, the comanda stays on the Portal; paid, it disappears. Either way this waits for the
  // outcome before the requests are counted.
  await expect.poll(async () => (await onPortal('7')) !== undefined).toBe(key !== null)
  // One request for the coxinha. The juice was on the comanda before and is not made again.
  expect(await portal.records('request')).toMatchObject([{ productionplace: 'cozinha' }])
})

test('what is ordered while a joined bill is paid stays in each comanda, and the next guest’s opens meanwhile', async () => {
  const { portal, open, sale, dispatch, productsOnPortal } = await openRestaurant()
  for (const number of ['7', '12']) await open(number)
  for (const number of ['7', '12']) {
    // Each line carries the id of its comanda, which is how the joined list is split again.
    const lines = sale().productList.filter(line => line.idpresale === `comanda-${number}`)
    const products = [...lines, makeLine({ idproduct: `late-${number}` })]
    await portal.records('presale', [{ idpresale: `comanda-${number}`, update: 'waiter', products }])
  }
  // Slow answers keep the closing busy while the next comanda is opened, so the two overlap.
  await portal.script({ path: '/presale/product/list', times: 3, delayMs: 400 })
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  await dispatch(resetSaleState())
  await open('15')
  // The next guest sees his own 19.95, undisturbed by the two comandas still being closed.
  expect(sale().totalFinal).toBe(19.95)
  await expect.poll(() => productsOnPortal('7')).toEqual(['1 late-7'])
  await expect.poll(() => productsOnPortal('12')).toEqual(['1 late-12'])
})

test('a line whose save lost its answer is charged, and does not stay in the comanda as well', async () => {
  const { portal, open, sale, fill, dispatch, onPortal } = await openRestaurant(OFFLINE)
  await open('12')
  await fill({ productList: [...sale().productList, SODA] })
  // The update arrives, but its answer does not. The local copy therefore lacks the can that the
  // Portal already holds.
  await portal.script({ path: '/presale/update', lose: true })
  await dispatch(savePreSale())
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  // The can is also in the paid bill. Counting the bill's lines as known in addition to the copy
  // is what keeps it from passing for a late order.
  await expect.poll(() => onPortal('12')).toBeUndefined()
})

test('a waiver does not let the next save wipe what a waiter added before it', async () => {
  const { portal, open, dispatch, dialog, productsOnPortal } = await openRestaurant()
  await open('12')
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', products: [makeLine()] }])
  // The waiver is itself a change on the Portal. A stamp that it brings back must not hide the
  // waiter's change, which came before it.
  dispatch(togglePreSaleSurchargeWaiver())
  await dispatch(savePreSale())
  expect([dialog()?.title, await productsOnPortal('12')]).toEqual(['Falha ao gravar comanda', ['1 rice']])
})

test('a refresh keeps the manager’s selection, and neither a doubled call nor nonsense empties the copy', async () => {
  const { portal, sale, fill, dispatch } = await openRestaurant()
  await fill({ preSaleType: 'default', saleStatus: is.STATUS_MANAGING_PRESALE, selectedPreSale: TWELVE })
  await Promise.all([dispatch(listPreSales()), dispatch(listPreSales())])
  // An answer without a usable list. It must count as a failure, since reading it as an empty list
  // would wipe the copies needed without a line.
  await portal.script({ path: '/presale/list', body: { presale: 'none' } })
  await dispatch(listPreSales())
  // An empty search, as after a refresh, keeps the selection. Comanda 12 now has the total from
  // the list although it was selected without one, and all four copies are there.
  dispatch(searchPreSales(''))
  expect([sale().selectedPreSale?.totalpresale, await db.presale.count()]).toEqual([19, 4])
  dispatch(searchPreSales('5'))
  // Of 7, 12, 15 and 21 only 15 contains a 5.
  expect(sale().selectedPreSale?.identificator).toBe('15')
})

test('the number of a comanda selects it when it is typed, and not when the list is refreshed', async () => {
  const { sale, fill, dispatch } = await openRestaurant()
  const preSaleList = ['15', '25', '5'].map(identificator => ({ idpresale: identificator, identificator }) as PreSale)
  await fill({ saleStatus: is.STATUS_MANAGING_PRESALE, preSaleList, selectedPreSale: preSaleList[1] })
  // The flag stands for typing: the exact number 5 wins over 15 and 25, which contain it too.
  dispatch(searchPreSales('5', true))
  expect(sale().selectedPreSale?.identificator).toBe('5')
  await fill({ selectedPreSale: preSaleList[1] })
  dispatch(searchPreSales('5'))
  // Without the flag the selected 25 still matches the filter and stays, so a refresh does not
  // move the manager to another comanda.
  expect(sale().selectedPreSale?.identificator).toBe('25')
})

test('a waiter whose line drops while he enters a product is back on the list of comandas', async () => {
  const product = { idproduct: 'suco', name: 'SUCO', active: 1 as const, price: 10 }
  const { portal, sale, dispatch } = await openRestaurant({ ...COLLECTOR, records: { product: [product] } })
  await dispatch(startPreSaleItemEntry(TWELVE))
  // Both the entry and the reading that could confirm it are dropped, often enough to outlast any
  // repetition in this test.
  for (const path of ['/presale/product/insert', '/presale/product/list'])
    await portal.script({ path, times: 9, drop: true })
  hurry()
  await dispatch(selectProduct(product))
  // No half-open comanda may remain: selection and lines are cleared along with the change of
  // status.
  await expect
    .poll(sale)
    .toMatchObject({ saleStatus: is.STATUS_LISTING_PRESALES, selectedPreSale: null, productList: [] })
})

test.each([
  { what: '"Assumir atendimento"', ask: () => updateServiceRequest('acknowledged') },
  { what: '"Concluir atendimento"', ask: () => updateServiceRequest('handled') },
  { what: '"Últimas compras"', ask: loadCustomerLastPurchases },
  { what: "a table's call", ask: () => requestTableService('service', 1) },
])('a silent Portal holds the screen for seconds: $what', async ({ ask }) => {
  const { portal, fill, dispatch } = await openRestaurant()
  const selectedPreSale = { ...TWELVE, status: 'closed', servicerequestid: 'call' }
  await fill({ selectedPreSale, selectedCustomer: { idcustomer: 'joana' } })
  // The promise never settles, so each request stays open without an answer or an error. Only a
  // time limit of the caller can end it.
  await portal.script({ path: '*', times: Number.POSITIVE_INFINITY, until: new Promise(() => {}) })
  hurry()
  const isOver = dispatch(ask()).then(() => true)
  // The action gives `true` when it ends, the sleep gives `undefined`. Whether the action succeeds
  // is not asked, only that it gives the screen back.
  expect(await Promise.race([isOver, sleep(20_000)])).toBe(true)
})

test('on the pad a place typed later empties nothing, and a lost answer neither loses nor doubles', async () => {
  const { portal, sale, dispatch, productsOnPortal, onPortal } = await openRestaurant(COLLECTOR)
  await dispatch(startPreSaleItemEntry((await onPortal('12')) as PreSale))
  await dispatch(setPreSalePlace('9'))
  // Setting the place must send the place alone. The lines were not loaded by this route, and
  // sending an empty list would delete them.
  expect([await productsOnPortal('12'), (await onPortal('12'))?.place]).toEqual([LINES_OF_TWELVE, '9'])

  const stopHurrying = hurry()
  // The first try never arrives; the second arrives and loses its answer. Giving up would lose the
  // juice, and blind repetition would enter it twice.
  for (const rule of [{ drop: true }, { lose: true }]) await portal.script({ path: '/presale/product/insert', ...rule })
  await dispatch(insertPreSaleProduct(makeLine({ idproduct: 'suco' })))
  stopHurrying()
  // The same for the increase: the quantity was raised, but the pad does not hear of it.
  await portal.script({ path: '/presale/product/incrase', lose: true })
  await dispatch(increasePreSaleProduct(sale().productList[2] ?? makeLine()))
  // The juice went from one to two, not to three: 2 + 1 + 2 = 5, which the comanda's own total
  // quantity confirms.
  await expect.poll(() => sale().productList.map(line => line.quantity)).toEqual([2, 1, 2])
  expect(sale().selectedPreSale?.totalquantity).toBe(5)
})

test('on the pad two sandwiches add up only when their complements are the same', async () => {
  const general = { ...COLLECTOR.settings.general, accumulateProductQuantity: true }
  const { dispatch, productsOnPortal } = await openRestaurant({ settings: { general } })
  await dispatch(startPreSaleItemEntry(TWELVE))
  // The first and the third are prepared alike and share a line of two; the second differs in its
  // complement and keeps its own, even though product and price are the same.
  for (const name of ['Ao ponto', 'Bem passado', 'Ao ponto']) {
    const complements = { Ponto: { [name]: { quantity: 1, price: 0 } } }
    await dispatch(insertPreSaleProduct(makeLine({ idproduct: 'x', complements })))
  }
  expect(await productsOnPortal('12')).toEqual([...LINES_OF_TWELVE, '2 x', '1 x'])
})

test('a combo that a waiter enters again keeps its own lines, or one more at the counter takes from the bill', async () => {
  const general = { ...COLLECTOR.settings.general, accumulateProductQuantity: true }
  const { dispatch, productsOnPortal } = await openRestaurant({ settings: { general } })
  await dispatch(startPreSaleItemEntry(TWELVE))
  // Product and combo are the same, only the instance differs. Added up, the two combos could not
  // be told apart when one of them is changed later.
  for (const comboInstanceUuid of ['first', 'second']) {
    await dispatch(insertPreSaleProduct(makeLine({ idproduct: 'x', idproductcombo: 'lanche', comboInstanceUuid })))
  }
  expect(await productsOnPortal('12')).toEqual([...LINES_OF_TWELVE, '1 x', '1 x'])
})

/**
 * Any product in any quantity from 0.001 upwards satisfies the condition, so this promotion takes
 * 10 % off each document with goods.
 */
const TENTH_OFF = {
  idpromotion: 'tenth',
  name: 'Semana do cliente',
  status: 'active',
  conditions: JSON.stringify([
    { rule: 'product_quantity', way: 'any_product', inputs: { operator: '>=', value: '0.001' } },
  ]),
  results: JSON.stringify([{ rule: 'document_discount', way: 'percent', inputs: { value: 10 } }]),
}
/**
 * Promotion first, then the fee on what is left: 19 becomes 17.10, and 1.71 on top make 18.81.
 */
const FEE_AND_PROMOTION = {
  settings: { general: { autoAplly10Percent: true } },
  records: { promotion: [TENTH_OFF] },
}

test.each([
  { when: 'with one more coffee', change: { products: [makeLine({ idproduct: 'coffee' })] }, total: 28.71 },
  { when: 'with its fee waived', change: { surchargewaived: true }, total: 17.1 },
])('a bill that was printed before, $when, gets promotion and fee once on every line', async ({ change, total }) => {
  const { portal, open, sale, dispatch, onPortal } = await openRestaurant(FEE_AND_PROMOTION)
  await open('12')
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(18.81)
  await dispatch(putPreSaleAway())
  // The lines come back from the Portal as the first bill saved them, with promotion and fee
  // spread over them. The new coffee has neither, and the old lines must not get them twice.
  const products = [(await onPortal('12'))?.products, change.products ?? []].flat()
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'waiter', ...change, products }])
  await open('12')
  await dispatch(goToPayment())
  expect(sale().totalFinal).toBe(total)
})

test('what is paid of a joined bill counts for each comanda, and cancelled for none', async () => {
  const card = { idpaymentmethod: 'card', active: 1, name: 'Crédito', type: 'credit-card' } as const
  const { open, sale, dispatch, onPortal } = await openRestaurant({ records: { paymentmethod: [card] } })
  const getPaid = async () =>
    Promise.all(['7', '12'].map(async number => sumBy(await readPayments(number), ({ value }) => value)))
  const readPayments = async (number: string) => ((await onPortal(number))?.payments ?? []) as SalePayment[]
  const payPart = async () => {
    for (const number of ['7', '12']) await open(number)
    await dispatch(goToPayment())
    await dispatch(selectPaymentMethod(0))
    await dispatch(addPayment({ paymentValue: 25, card_nsu: '9' }))
    // Of the 25, comanda 12 is paid in full with 19 and comanda 7 gets the other 6.
    expect(await getPaid()).toEqual([6, 19])
  }
  await payPart()
  dispatch(cancelPayment(0))
  // Cancelling reaches the Portal in the background and clears both shares, not just the one on
  // the selected comanda.
  await expect.poll(getPaid).toEqual([0, 0])
  await dispatch(resetSaleState())

  await payPart()
  await dispatch(putPreSaleAway())
  // Opened separately, 12 owes nothing and 7 owes 10 - 6 = 4. If the whole 25 were on one of them,
  // it would show change.
  for (const [number, totalRemaining] of [
    ['12', 0],
    ['7', 4],
  ] as const) {
    await open(number)
    expect(sale()).toMatchObject({ totalRemaining, totalChange: 0 })
    await dispatch(resetSaleState())
  }
})

test.each([
  { bill: ['7', '12'], paid: 25, terms: { surchargepercentage: 10 }, due: { totalFinal: 34.17, totalRemaining: 9.17 } },
])('a bill put away after a part was paid owes what it owed: $bill $terms', async ({ bill, paid, terms, due }) => {
  const method = { idpaymentmethod: 'pix', active: 1, name: 'Pix', type: 'other', ...terms } as const
  const { open, sale, dispatch } = await openRestaurant({ ...FEE_AND_PROMOTION, records: { paymentmethod: [method] } })
  const openBill = async () => {
    for (const number of bill) await open(number)
    await dispatch(goToPayment())
  }
  await openBill()
  await dispatch(selectPaymentMethod(0))
  await dispatch(addPayment({ paymentValue: paid }))
  expect(sale()).toMatchObject(due)
  await dispatch(putPreSaleAway())
  await openBill()
  // The same figures after the round trip: neither the surcharge nor the fee may be worked out
  // again on top of what the lines already carry.
  expect(sale()).toMatchObject(due)
})

/**
 * A fixed amount shows better than a percentage whether the promotion was lost or given twice.
 */
const ONE_REAL_OFF = {
  ...TENTH_OFF,
  results: JSON.stringify([{ rule: 'document_discount', way: 'value', inputs: { value: 1 } }]),
}

// (19 - 1) x 1.1 = 19.80, so 0.80 remain after 19. Without the rice, (9 - 1) x 1.1 = 8.80, and of
// the 15 paid 6.20 go back.
test.each([
  {
    what: 'whose goods are paid but for the fee',
    paid: 19,
    sentBack: '',
    due: { totalFinal: 19.8, totalRemaining: 0.8 },
  },
  { what: 'with a dish sent back', paid: 15, sentBack: 'arroz-5kg', due: { totalFinal: 8.8, totalChange: 6.2 } },
])('a comanda $what keeps its promotion', async ({ paid, sentBack, due }) => {
  const { open, sale, fill, dispatch } = await openRestaurant({
    ...FEE_AND_PROMOTION,
    records: { promotion: [ONE_REAL_OFF] },
  })
  const openAgain = async () => {
    await dispatch(putPreSaleAway())
    await open('12')
  }
  await open('12')
  await dispatch(goToPayment())
  await fill({ paymentList: [makePayment({ value: paid, idpresale: 'comanda-12' })] })
  await openAgain()
  if (sentBack) {
    // Just the dish sent back is cancelled; the promotion must then rest on the cans alone.
    const productList = sale().productList.map(line => ({ ...line, cancelled: line.idproduct === sentBack }))
    await fill({ productList })
  }
  await dispatch(goToPayment())
  expect(sale()).toMatchObject(due)
  // A second round trip catches a promotion that survives once but is dropped or doubled the next
  // time.
  await openAgain()
  await dispatch(goToPayment())
  expect(sale()).toMatchObject(due)
})

test.each([
  // A tenth of the discount is a tenth less for the waiters, too.
  { terms: { discountpercentage: 10 }, paid: 25, due: 3.84 },
  { terms: { surchargepercentage: 10 }, paid: 25, due: 9.17 },
  { terms: { discountpercentage: 10 }, paid: 5, due: 26.28 },
])('parted after $paid was paid on both with $terms, two comandas owe $due in all', async ({ terms, paid, due }) => {
  const method = { idpaymentmethod: 'pix', active: 1, name: 'Pix', type: 'other', ...terms } as const
  const { open, sale, dispatch } = await openRestaurant({ ...FEE_AND_PROMOTION, records: { paymentmethod: [method] } })
  for (const number of ['7', '12']) await open(number)
  await dispatch(goToPayment())
  await dispatch(selectPaymentMethod(0))
  await dispatch(addPayment({ paymentValue: paid }))
  await dispatch(putPreSaleAway())
  let owed = 0
  for (const number of ['7', '12']) {
    await open(number)
    await dispatch(goToPayment())
    // Change on one comanda offsets what is open on the other, so the sum stays right however the
    // payment was split. Cents avoid binary fractions while adding.
    owed += toCents(sale().totalRemaining) - toCents(sale().totalChange)
    await dispatch(resetSaleState())
  }
  expect(owed / 100).toBe(due)
})

test('an order that was paid in full costs what was paid, and what joins it gets promotion and fee as well', async () => {
  const { open, sale, fill, dispatch } = await openRestaurant(FEE_AND_PROMOTION)
  await open('12')
  await dispatch(goToPayment())
  await fill({ paymentList: [makePayment({ value: 18.81, idpresale: 'comanda-12' })] })
  await dispatch(putPreSaleAway())
  await open('12')
  await dispatch(goToPayment())
  // The amount paid settles the order exactly; pricing it again must not produce a cent of rest or
  // change.
  expect(sale()).toMatchObject({ totalFinal: 18.81, totalRemaining: 0, totalChange: 0 })
  await dispatch(backToProductsFromPayment())
  await fill({ productList: [...sale().productList, makeLine({ idproduct: 'coffee' })] })
  await dispatch(goToPayment())
  // The coffee gets the promotion and the fee like the rest: 10 x 0.9 x 1.1 = 9.90, and that is
  // what is left to pay.
  expect(sale()).toMatchObject({ totalFinal: 28.71, totalRemaining: 9.9 })
})

test('a paid order whose money goes back costs what it cost, also by way of its items', async () => {
  const { open, sale, fill, dispatch } = await openRestaurant(FEE_AND_PROMOTION)
  await open('12')
  await dispatch(goToPayment())
  await fill({ paymentList: [makePayment({ value: 18.81, idpresale: 'comanda-12' })] })
  await dispatch(putPreSaleAway())
  await open('12')
  await dispatch(goToPayment())
  // Without its payment the order is no longer settled, so its price may be worked out again. The
  // result must be the old one.
  dispatch(cancelPayment(0))
  await expect.poll(sale).toMatchObject({ paymentList: [], totalRemaining: 18.81 })
  // Entering the payment twice without leaving it would show a fee or a promotion applied a second
  // time; the way over the items below is the other path to the same steps.
  await dispatch(goToPayment())
  expect(sale().totalRemaining).toBe(18.81)
  await dispatch(backToProductsFromPayment())
  await dispatch(goToPayment())
  expect(sale().totalRemaining).toBe(18.81)
})

test('a VIP price that was paid stays, though nobody is identified as a VIP any more', async () => {
  const { portal, open, sale, dispatch } = await openRestaurant()
  // The same 6 appear as promotion and as VIP discount. They come off once: 2 x 10 - 6 = 14.
  const vip = { total_vip_discount: 6, vip_unit_discount: 3, vip_quantity: 2, id_vip_promotion: 'v' }
  const products = [makeLine({ price: 10, quantity: 2, total_promotion: 6, unit_promotion: 3, ...vip })]
  await portal.records('presale', [{ idpresale: 'comanda-12', products, payments: [makePayment({ value: 14 })] }])
  await open('12')
  await dispatch(goToPayment())
  // Going to the payment usually settles who gets which promotion. Had the VIP price been dropped,
  // 6 would be due again on an order paid in full.
  expect(sale()).toMatchObject({ totalFinal: 14, totalRemaining: 0 })
})

/**
 * Each row gives a title, the presale settings and the question that must come first. Where two
 * apply, the password goes before the place and the place before the name;
 * `neverAskSellerAtCashier` overrules `askUserSeller`.
 */
const PROMPTS: [string, SettingsPatch['presale'], is.SaleStatus][] = [
  ['the password before all', { requireSellerPassword: true, activePlaceControl: true }, is.STATUS_WAITING_USER_SELLER],
  ['a missing seller', { askUserSeller: true }, is.STATUS_WAITING_USER_SELLER],
  ['no seller at the cashier', { askUserSeller: true, neverAskSellerAtCashier: true }, is.STATUS_WAITING_PRODUCT],
  [
    'the place before the name',
    { activePlaceControl: true, askCustomerName: 'presale' },
    is.STATUS_WAITING_PRESALE_PLACE,
  ],
]
test.each(PROMPTS)('an opened comanda asks for %s', async (_name, presale, status) => {
  const { open, sale } = await openRestaurant({ settings: { presale, general: { activeSellerControl: true } } })
  await open('12')
  expect(sale().saleStatus).toBe(status)
})

test('a waiver that fails halfway leaves the bill savable, and a whole one is recorded once', async () => {
  const { portal, open, sale, dispatch, dialog, audits } = await openRestaurant()
  await open('7')
  await open('12')
  // The first of the two requests passes after a short delay and the second fails, so one comanda
  // is waived on the Portal and the other is not.
  await portal.script({ path: '/presale/surcharge-waiver', delayMs: 1 })
  await portal.script({ path: '/presale/surcharge-waiver', status: 500 })
  dispatch(togglePreSaleSurchargeWaiver())
  await dispatch(savePreSale())
  // The title is that of the failed waiver: the save after it opened no dialog of its own. The
  // bill as a whole does not count as waived.
  expect([dialog()?.title, sale().surchargeWaived]).toEqual(['Houve uma falha', false])
  dispatch(togglePreSaleSurchargeWaiver())
  await dispatch(savePreSale())
  expect([dialog()?.title, sale().surchargeWaived]).toEqual(['Houve uma falha', true])
  // One record for the completed waiver, none for the half one.
  expect(await audits()).toMatchObject([{ identificator: '12' }])
})

test('an order of the ERP finds its products by PLU, and opens the same after it was saved', async () => {
  const { open, sale, dispatch, dialog } = await openRestaurant({
    settings: { presale: { active: false, externalControl: true } },
  })
  await open('900')
  // An unknown code must stop the opening; leaving the line out would charge too little.
  expect(dialog()?.text).toBe('Código de produto não encontrado: 103')
  await db.table('product').add({ idproduct: 'arroz', name: 'ARROZ', price: 11, unit: 'UN' })
  await db.table('productcode').add({ idproductcode: '1', idproduct: 'arroz', codetype: 'plu', code: '103' })
  // Now product and code exist, and the same order opens. The price comes with the order, as the
  // total of 20 shows, not from the 11 stored with the product.
  await open('900')
  await dispatch(putPreSaleAway())
  await open('900')
  // Saving replaces the ERP's lines with this terminal's own. They must still count as imported
  // and cost the same when read back.
  expect(sale()).toMatchObject({ totalFinal: 20, productList: [{ idproduct: 'arroz', entry_method: 'imported' }] })
})

/**
 * Title, fields laid over a plain comanda with one line of 50, and the text expected. For the two
 * part payments the lines owe 46 + 50 = 96 without the old surcharges: a fee of 9.60 plus 1 for
 * the payment method gives 10.60 and a total of 106.60. The plates weigh 0.505 each at 1.99, which
 * is 1.00 when rounded per line; rounding only the sum would give 2.01 and not 2.00.
 */
const BILLS: [string, object, RegExp][] = [
  ['the fee alone has no subtotal', {}, /^(?!.*Subtotal).*Taxas +5,00.*TOTAL +55,00/s],
  [
    'a waived fee, paid in part',
    { surchargewaived: 't', payments: [{ value: '30' }] },
    /TOTAL +50,00.*RESTANTE +20,00/s,
  ],
  [
    'the fee of an earlier bill is charged anew',
    { products: [makeLine({ price: 50, total_surcharge: 3, prorated_service_fee: 3 })] },
    /Taxas +5,00.*TOTAL +55,00/s,
  ],
  [
    'a part paid with a discount, and one with a surcharge: the fee is a tenth of what the lines owe',
    {
      products: [
        makeLine({ price: 50, total_promotion: 4, prorated_paymentmethod_discount: 4 }),
        makeLine({ price: 50, total_surcharge: 6, prorated_service_fee: 5, prorated_paymentmethod_surcharge: 1 }),
      ],
    },
    /Taxas +10,60.*TOTAL +106,60/s,
  ],
  [
    'waived since an earlier bill',
    { surchargewaived: 't', products: [makeLine({ price: 50, total_surcharge: 5, prorated_service_fee: 5 })] },
    /^(?!.*Taxas).*TOTAL +50,00/s,
  ],
  [
    'a discount comes off once',
    { totalpresale: 40, products: [makeLine({ price: 50, total_discount: 10 })] },
    /Subtotal +50,00.*TOTAL +44,00/s,
  ],
  [
    'plates that were weighed cost what the cashier will charge',
    {
      surchargewaived: 't',
      totalpresale: 2,
      products: [1, 2].map(() => makeLine({ price: 1.99, quantity: 0.505, product_unit: 'KG' })),
    },
    /X 1,99 +1,00\s.*X 1,99 +1,00\s.*TOTAL +2,00/s,
  ],
  [
    'a pickup has no address',
    {
      presaletype: 'delivery',
      instorepickup: 'S',
      forecastdeliverydate: '2025-03-07T18:30',
      customer: { address: 'Rua A' },
    },
    /^(?!.*Rua A).*RETIRADA PREVISTA.*07\/03\/2025.*RETIRADA NA LOJA/s,
  ],
]
// A tenth of each of these prices ends in half a cent, for instance 9.995 or 0.005. There the
// slightest difference in the way of calculating moves the result by a cent. The doubled percent
// sign is an escape in the title.
test.each([99.95, 63.05, 19.95, 0.05])('the paper and the counter take the same 10 %% of %s', async price => {
  const { dispatch, getState, fill, sale } = await openRestaurant({
    settings: { general: { autoAplly10Percent: true } },
  })
  const products = [makeLine({ price })]
  await fill({ productList: products })
  await dispatch(applyAutomaticServiceFee())
  // The paper works from the raw lines and calculates the fee itself, while the counter gets it
  // through the sale's state; hence the comparison.
  const paper = buildPreSalePrintout(getState().HelperSettings, readWholePreSale({ presale: { products } })).join('')
  expect(paper).toContain(` ${formatNumber(sale().totalFinal)}`)
})

test('the bill of two comandas is printed whole', async () => {
  const { open, dispatch } = await openRestaurant({ settings: { printer: NETWORK_PRINTER } })
  for (const number of ['7', '12']) await open(number)
  let paper = ''
  stubShell(async (channel, job: { bytes: string }) => {
    if (channel === 'print_raw') paper = job.bytes
  })
  expect(await dispatch(printBill())).toBe(true)
  // Both numbers stand on one sheet, in the order of opening, above the common total of 10 + 19.
  expect(paper).toMatch(/7, 12.*TOTAL +29,00/s)
})

test.each(BILLS)('the printed bill: %s', async (_name, fields, expected) => {
  const { getState } = await openRestaurant({ settings: { general: { autoAplly10Percent: true } } })
  // The cancelled line must show up neither in the total nor in the fee; a row that brings its own
  // products replaces both lines.
  const products = [makeLine({ price: 50 }), makeLine({ cancelled: true })]
  const preSale = readWholePreSale({ presale: { identificator: 12, products, ...fields } })
  // The `s` flag in the patterns makes the negative lookahead search the whole sheet and not just
  // its first line.
  expect(buildPreSalePrintout(getState().HelperSettings, preSale).join('')).toMatch(expected)
})

test('a guest keeps the VIP price that his comanda was saved with', async () => {
  const { dispatch, open, sale } = await openRestaurant({ settings: { vip: { active: true } } })
  await open('12')
  const vip_promotions = JSON.stringify([{ id: 'vip', mode: 'price', value: 7 }])
  // The line is worth 10 to an ordinary guest and 7 to a VIP.
  dispatch(updateSaleReducer({ productList: [makeLine({ vip_promotions })] }))
  await dispatch(confirmFidelityCpfCnpj('24815360294'))
  expect(sale().totalFinal).toBe(7)
  await dispatch(putPreSaleAway())
  await open('12')
  await dispatch(goToPayment())
  // Nobody is identified after the reopening, yet the 7 stays: the price was granted when the
  // comanda was saved.
  expect(sale()).toMatchObject({ totalFinal: 7, vipCustomer: false })
})

const DEBIT = { idpaymentmethod: 'debit', active: 1, name: 'Débito', type: 'debit-card' } as const

/**
 * Opens the given comandas as one bill, pays a part with the first payment method and returns
 * helpers for what follows. `terms` can add a discount or a surcharge to that method.
 */
async function openBillPaidInPart(numbers: string[], part: number, terms: object = {}) {
  const restaurant = await openRestaurant({ records: { paymentmethod: [{ ...DEBIT, ...terms }] } })
  const { open, dispatch, getState, onPortal } = restaurant
  const pay = async (paymentValue: number) => {
    await dispatch(selectPaymentMethod(0))
    await dispatch(addPayment({ paymentValue }))
  }
  for (const number of numbers) await open(number)
  await dispatch(goToPayment())
  await pay(part)
  return {
    ...restaurant,
    pay,
    textOf: (title: string) => getState().HelperDialog.dialogs.findLast(dialog => dialog.title === title)?.text ?? '',
    // The values of the payments that the Portal holds for one comanda, in its order; an ended
    // comanda gives an empty list.
    paidOn: async (number: string) =>
      (((await onPortal(number))?.payments ?? []) as SalePayment[]).map(row => row.value),
  }
}

test.each([
  { numbers: ['12'], left: [] },
  { numbers: ['7', '12'], left: [3] },
])('$numbers, the last one ended elsewhere: only what no comanda holds goes back', async ({ numbers, left }) => {
  const { portal, sale, pay, dialog, paidOn } = await openBillPaidInPart(numbers, numbers.length > 1 ? 19 : 5)
  await portal.records('presale', [{ idpresale: 'comanda-12', deleted: true }])
  // This payment triggers a save, which fails because comanda 12 is gone.
  await pay(3)
  expect(dialog()?.title).toBe('Falha ao gravar comanda')
  await dialog()?.buttons[1]?.onClick?.()
  // Comanda 7 still exists and holds its 3, so these are not given back. In the case with 12
  // alone, nothing ever reached comanda 7.
  expect([sale().selectedPreSale, await paidOn('7')]).toEqual([null, left])
})

test('what another checkout takes for a late dish, while the rest is paid, stays with it', async () => {
  const { portal, open, sale, dispatch, productsOnPortal, onPortal } = await openRestaurant()
  await open('12')
  // This payment was taken at another checkout and is not part of the bill closed here, so it may
  // not be removed together with the bill's own.
  const other = { update: 'other', payments: [makePayment({ value: 8 })] }
  const products = [...sale().productList, makeLine({ idproduct: 'suco' })]
  await portal.records('presale', [{ idpresale: 'comanda-12', ...other, products }])
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  await expect.poll(() => productsOnPortal('12')).toEqual(['1 suco'])
  // The 8 wait on the comanda for the juice that they were meant for.
  expect((await onPortal('12'))?.payments).toMatchObject([{ value: 8 }])
})

test.each([{ discountpercentage: 10 }, { surchargepercentage: 10 }])(
  'one more juice, ordered while the first is paid in parts with %o, costs what a juice costs',
  async terms => {
    const { portal, open, sale, dispatch } = await openBillPaidInPart(['7'], 5, terms)
    // The waiter raises the quantity of a line that by now carries its share of the payment
    // method's discount or surcharge.
    const products = sale().productList.map(line => ({ ...line, quantity: 2 }))
    await portal.records('presale', [{ idpresale: 'comanda-7', update: 'waiter', products }])
    await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
    await expect.poll(() => db.presale.count()).toBe(0)
    await dispatch(resetSaleState())
    await open('7')
    await dispatch(goToPayment())
    // The remaining juice costs a plain 10. The share belonged to the unit already sold and must
    // not stay on the line.
    expect(sale().totalFinal).toBe(10)
  },
)

test('one more beer, ordered while the first is paid with an empty bottle, is paid with a bottle of its own', async () => {
  const { portal, open, sale, dispatch } = await openRestaurant()
  const beer = makeLine({ idproductreturnable: 'crate', price: 12 })
  const bottle = { idproduct: 'crate', quantity: 1, movetype: 'in', used: 0, returned: 0, price: 2 }
  // Two vouchers for one crate each, worth 2: one for the beer sold first, one for the beer that
  // follows.
  const vouchers = ['77', '78'].map(sequential => ({ idreturnablecontrol: sequential, sequential, ...bottle }))
  await portal.records('returnablecontrol', vouchers)
  await portal.records('presale', [{ idpresale: 'comanda-7', products: [beer] }])
  await open('7')
  await dispatch(goToPayment())
  await dispatch(applyReturnableVoucher('77'))
  await dispatch(savePreSale())
  // The line copied here already bears the first voucher, so the later unit is added to a line
  // with a reduced price.
  const products = sale().productList.map(line => ({ ...line, quantity: 2 }))
  await portal.records('presale', [{ idpresale: 'comanda-7', update: 'waiter', products }])
  await dispatch(closePaidPreSales(sale().preSaleListForPayment, 'document'))
  await expect.poll(() => db.presale.count()).toBe(0)
  await dispatch(resetSaleState())

  await open('7')
  // The first voucher was used up by the closed sale and must not show as redeemed for the second
  // beer.
  expect(sale().returnableProductList).toEqual([])
  await dispatch(goToPayment())
  await dispatch(applySaleDiscount(1))
  // 12 - 1 = 11 shows that the beer is back at its full price before a voucher is applied.
  expect(sale().totalFinal).toBe(11)
  await dispatch(applyReturnableVoucher('78'))
  // The second voucher takes off its 2: 11 - 2 = 9. It finds the line free, since the unit left
  // behind kept no trace of the first.
  expect(sale().totalFinal).toBe(9)
})

test('equal parts paid at two checkouts all count, and each gives back its own', async () => {
  const { portal, sale, dispatch, pay, dialog, onPortal } = await openBillPaidInPart(['12'], 5)
  // The same method and the same amount as the payment made here; only the payment's id tells them
  // apart.
  const other = makePayment({
    idpaymentmethod: 'debit',
    value: 5,
    idcashierpayment: 'other',
  })
  const payments = [(await onPortal('12'))?.payments, other].flat()
  await portal.records('presale', [{ idpresale: 'comanda-12', update: 'other', payments }])
  await pay(5)
  await dialog()?.buttons[1]?.onClick?.()
  // Three payments of 5 count after the reload: 19 - 15 = 4. Matching by amount would have taken
  // two of them for one.
  expect(sale().totalRemaining).toBe(4)
  await dispatch(cancelOpenSale(null))
  // Giving up withdraws the two payments made here and leaves the other checkout's, although all
  // three look alike.
  expect((await onPortal('12'))?.payments).toMatchObject([{ idcashierpayment: 'other' }])
})

test('guests take another table', async () => {
  const { dispatch, onPortal } = await openRestaurant({ settings: { general: COLLECTOR.settings.general } })
  await dispatch(movePreSale('comanda-12', { identificator: '30', customername: 'Rita', place: null }))
  // The comanda keeps its id under the new number, so it was moved with its order and not created
  // anew.
  expect(await onPortal('30')).toMatchObject({ idpresale: 'comanda-12', customername: 'Rita' })
})
