// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { selectPriceList } from '@/payment/customer/askPriceList'
import { applyPriceListsToSale } from '@/payment/customer/loyaltyPrices'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { addProduct } from './addProduct'
import { openCounter } from './counterFixture'
import { searchProductByCode } from './searchProductByCode'
import { searchProductsByName } from './searchProductsByName'
import { selectProduct } from './selectProduct'

const WHOLESALERS = { idpricelist: 'wholesalers', status: 'active', name: 'Revenda' }
const CLUB = { idpricelist: 'club', status: 'active', name: 'Clube' }

/**
 * The rice costs 10 without a list. The 0 for the can counts as no price, so the can stays at its
 * own 4.5 even in the club list.
 */
const putPrices = () =>
  db.pricelistproduct.bulkAdd([
    { idpricelistproduct: '1', idpricelist: 'wholesalers', idproduct: 'arroz', price: 8 },
    { idpricelistproduct: '2', idpricelist: 'club', idproduct: 'arroz', price: 9 },
    { idpricelistproduct: '3', idpricelist: 'club', idproduct: 'lata', price: 0 },
  ])

test('where every sale has its price list, the first product waits for the choice', async () => {
  const { dispatch, sale, lines } = await openCounter({
    settings: { pricelist: { active: true, askPriceListEverySale: true } },
  })
  await putPrices()
  // Set before the scan, this quantity has to survive the wait for the price list and comes back
  // in the line "2 x 8".
  dispatch(updateSaleReducer({ productQuantity: 2 }))
  await dispatch(searchProductByCode('103'))
  await expect.poll(() => sale().saleStatus).toBe('STATUS_SELECTING_PRICE_LIST')
  expect(lines()).toEqual([])
  await dispatch(selectPriceList(WHOLESALERS))
  // Choosing the list starts the waiting selection again from the beginning, so the line appears a
  // little later and is polled for.
  await expect.poll(lines).toEqual(['2 x 8 ARROZ 5KG'])
  await dispatch(searchProductByCode('101'))
  expect(lines()).toEqual(['2 x 8 ARROZ 5KG', '1 x 4.5 REFRIGERANTE LATA'])
  // A price from the list chosen for the sale leaves no former price on the line. A list that is
  // merely open to the customer does, as a later test shows with 10.
  expect(sale().productList[0]?.price_before_price_list).toBeNull()

  // The store gives up its lists: this customer was promised his for the whole sale.
  await dispatch(saveSettings({ pricelist: { active: false, askPriceListEverySale: false } }))
  await dispatch(searchProductByCode('103'))
  expect(lines().at(-1)).toBe('1 x 8 ARROZ 5KG')
})

test('a list without a price for the product leaves it at its own', async () => {
  const { dispatch, lines } = await openCounter({
    settings: { pricelist: { active: true, askPriceListEverySale: true } },
  })
  await putPrices()
  // With a list already in the state, the selection does not stop to ask for one.
  dispatch(updateSaleReducer({ selectedPriceList: CLUB }))
  await dispatch(searchProductByCode('101'))
  // Covers both ways of having no price: the can is in the club list with 0, the juice is not in
  // it at all.
  await dispatch(searchProductByCode('108'))
  expect(lines()).toEqual(['1 x 4.5 REFRIGERANTE LATA', '1 x 10 SUCO'])
})

test('a button that was drawn before the store changed the price sells at the new one', async () => {
  const { dispatch, lines } = await openCounter()
  // Read before the update, so the record in hand still carries the old price when it is touched.
  const button = await db.product.get('lata')
  await db.product.update('lata', { price: 5 })
  // No code is passed, which makes this a touch. Only then is the product read again; one found by
  // its code is taken as it was looked up.
  await dispatch(selectProduct(button ?? null))
  expect(lines()).toEqual(['1 x 5 REFRIGERANTE LATA'])
})

// An inactive record and a missing one end in the same refusal, since the fresh reading gives null
// for both.
test.for([
  { name: 'gave up', change: () => db.product.update('lata', { active: 0 }) },
  { name: 'deleted', change: () => db.product.delete('lata') },
])('a button of a product that the store $name since sells nothing', async ({ change }) => {
  const { dispatch, lines, sale } = await openCounter()
  const button = await db.product.get('lata')
  await change()
  await dispatch(selectProduct(button ?? null))
  expect([lines(), sale().interactiveError]).toEqual([[], 'Produto indisponível para venda'])
})

test('chosen complements cost the same in every price list', async () => {
  const { dispatch, sale, lines } = await openCounter()
  await putPrices()
  const product = await db.product.get('arroz')
  if (!product) throw new Error('no rice')
  // The price of 14 is the rice at 10 plus two portions of salt at 2.
  await dispatch(addProduct({ product, price: 14, complements: { Extras: { Sal: { price: 2, quantity: 2 } } } }))
  dispatch(updateSaleReducer({ availablePriceListIds: [CLUB.idpricelist] }))
  await dispatch(applyPriceListsToSale())
  // Only the rice changes to the club's 9; the 4 for the complements is added unchanged, which
  // makes 13.
  expect(lines()).toEqual(['1 x 13 ARROZ 5KG'])
  dispatch(updateSaleReducer({ availablePriceListIds: [] }))
  await dispatch(applyPriceListsToSale())
  // Once no list is open, the line returns to 14 and forgets its former price.
  expect(sale().productList).toMatchObject([{ price: 14, price_before_price_list: null }])
})

test('a line that was taken out while prices were read stays out', async () => {
  const { dispatch, sale, lines } = await openCounter()
  await putPrices()
  await dispatch(searchProductByCode('101'))
  await dispatch(searchProductByCode('103'))
  dispatch(updateSaleReducer({ availablePriceListIds: [CLUB.idpricelist] }))
  // Deliberately not awaited, so that the line below is removed while the prices are still being
  // read.
  const pricing = dispatch(applyPriceListsToSale())
  dispatch(updateSaleReducer({ productList: sale().productList.slice(1) }))
  await pricing
  // The can must not come back with the new prices, and the rice that remained must still get its
  // 9.
  expect(lines()).toEqual(['1 x 9 ARROZ 5KG'])
})

test('a customer gets the lowest price that is open to him', async () => {
  const { dispatch, sale, lines } = await openCounter()
  await putPrices()
  dispatch(updateSaleReducer({ availablePriceListIds: [CLUB.idpricelist] }))
  await dispatch(searchProductByCode('103'))
  await dispatch(searchProductByCode('101'))
  expect(lines()).toEqual(['1 x 9 ARROZ 5KG', '1 x 4.5 REFRIGERANTE LATA'])
  // The former price is kept only where a list changed it: 10 for the rice, null for the can.
  expect(sale().productList.map(line => line.price_before_price_list)).toEqual([10, null])
})

test('who may not sell at a free price needs a supervisor, except for what the shop lets pass', async () => {
  // A 0 withholds the permission from this operator.
  const operator = { can_sell_variable_price_product: 0 }
  const supervised = await openCounter({ operator })
  await supervised.dispatch(searchProductByCode('104'))
  expect(supervised.permission()).toMatchObject({ visible: true, extraText: 'Produto de preço variável: DIVERSOS' })
  // Stands in for the supervisor's answer. The selection starts again with the permission granted,
  // so it goes on to the price instead of asking a second time.
  supervised.permission().success({ iduser: 'sup', name: 'Sup' }, { scanned: false })
  await expect.poll(() => supervised.sale().saleStatus).toBe('STATUS_WAITING_PRODUCT_PRICE')

  // Once the shop names its miscellaneous products, that list alone decides: the variable price of
  // 104 passes freely, while the rice with its fixed price needs a supervisor.
  const free = await openCounter({ operator, settings: { general: { miscProductIds: ['arroz'] } } })
  await free.dispatch(searchProductByCode('104'))
  expect(free.sale().saleStatus).toBe('STATUS_WAITING_PRODUCT_PRICE')
  await free.dispatch(searchProductByCode('103'))
  expect(free.permission().extraText).toBe('Produto diversos: ARROZ 5KG')
})

test('what a supervisor allows when its sale has ended enters no other one', async () => {
  const { dispatch, permission, sale } = await openCounter({ operator: { can_sell_variable_price_product: 0 } })
  // Leaves the permission prompt open, with its callback still tied to the sale that is about to
  // end.
  await dispatch(selectProduct((await db.product.get('diversos')) ?? null))
  await dispatch(resetSaleState())
  // The restarted selection carries the sale check made at the first touch. It finds that sale
  // gone and writes nothing into the new one.
  await permission().success({ iduser: 'sup', name: 'Sup' }, { scanned: false })
  expect(sale()).toMatchObject({ saleStatus: 'STATUS_WAITING_PRODUCT', product: null })
})

test('a touch that waited for its turn does not reach the next sale', async () => {
  const { dispatch, sale } = await openCounter()
  const [can] = (await searchProductsByName('refrigerante')) || []
  // The touch has to wait behind the code. Its sale is noted when it is dispatched, not when its
  // turn comes; otherwise it would take the next sale for its own.
  const entries = [dispatch(searchProductByCode('103')), dispatch(selectProduct(can ?? null))]
  await dispatch(resetSaleState())
  // Both entries have to finish first, or the list could be empty merely because they had not run
  // yet.
  await Promise.all(entries)
  expect(sale().productList).toEqual([])
})
