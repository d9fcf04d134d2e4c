// @vitest-environment jsdom
import { toast } from 'react-toastify'
import { expect, test, vi } from 'vitest'
import { db } from '@/helper/Database/database'
import { openCounter, putProducts } from '@/sale/item/counterFixture'
import { loadCustomerLastPurchases } from './customerLastPurchases'
import { repeatCustomerPurchase } from './repeatCustomerPurchase'

vi.mock('react-toastify', () => ({ toast: vi.fn() }))

test('a purchase is repeated once, at the prices of today, without what can not be sold so', async () => {
  const { dispatch, portal, fill, sale } = await openCounter()
  // A size of pizza with price 0 would also fail the price check; it is counted as a pizza because
  // `findEntry` asks for the size first.
  await putProducts([{ idproduct: 'pizza', name: 'PIZZA GRANDE', price: 0 }])
  await db.pizzasize.add({ idproduct: 'pizza', maxflavors: 3, displayorder: 0 })
  // The first item is found by its reference although its id is unknown, and comes in at 10
  // instead of the 9 once paid. DIVERSOS and bala make up the two "sem cadastro".
  const items = [
    { idproduct: 'renumbered', productreference: '103', quantity: '2', price: 9 },
    { productname: 'DIVERSOS', quantity: 1, price: 7.5 },
    { idproduct: 'bala', quantity: 3 },
    { idproduct: 'pizza', quantity: 1 },
  ]
  const body = { time: '2026-01-01 10:00:00', purchases: [{ iddocument: 7, items }] }
  await portal.script({ path: '/customer/last-purchases', body })
  await fill({ selectedCustomer: { idcustomer: 'maria' } })
  await dispatch(loadCustomerLastPurchases())

  const repeat = () => dispatch(repeatCustomerPurchase(sale().customerLastPurchases[0]))
  // Both calls start before either ends. One line with quantity 2 shows that the second joined the
  // first instead of adding the items again.
  await Promise.all([repeat(), repeat()])
  expect(sale().productList).toMatchObject([{ idproduct: 'arroz', quantity: 2, price: 10 }])
  expect(vi.mocked(toast).mock.lastCall?.[0]).toMatchObject({
    props: { children: 'Itens não repetidos: 2 sem cadastro, 1 pizza (monte de novo no caixa).' },
  })
})

test('a product that stands twice in the purchase is repeated as far as the stock goes', async () => {
  const { dispatch, portal, fill, sale } = await openCounter({
    settings: { stock: { active: true, preventOutOfStockSale: true } },
  })
  // Quantities 1 and 2 each fit the stock of 2, but together they need 3, so only the first
  // becomes a line.
  const items = [1, 2].map(quantity => ({ idproduct: 'arroz', quantity }))
  const body = { time: '2026-01-01 10:00:00', purchases: [{ iddocument: 7, items }] }
  await portal.script({ path: '/customer/last-purchases', body })
  await portal.script({ path: '/product/stock', times: 4, body: { quantity: 2 } })
  await fill({ selectedCustomer: { idcustomer: 'maria' } })
  await dispatch(loadCustomerLastPurchases())
  await dispatch(repeatCustomerPurchase(sale().customerLastPurchases[0]))
  expect(sale().productList.map(line => line.quantity)).toEqual([1])
})
