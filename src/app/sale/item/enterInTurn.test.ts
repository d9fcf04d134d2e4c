// @vitest-environment jsdom
import { createElement } from 'react'
import { createRoot } from 'react-dom/client'
import { ToastContainer } from 'react-toastify'
import { beforeAll, expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { confirmProductPrice } from './confirmProductPrice'
import { openCounter } from './counterFixture'
import { runProductSearch } from './runProductSearch'
import { searchProductsByName } from './searchProductsByName'
import { selectProduct } from './selectProduct'

/**
 * The search can answer something falsy instead of a list, so an empty list stands in and a miss
 * becomes null.
 */
const findCan = async () => ((await searchProductsByName('refrigerante')) || [])[0] ?? null

/**
 * Toasts are rendered into the body, so its whole text is what the tests search for a notice.
 */
const notices = () => document.body.textContent
beforeAll(() => createRoot(document.body).render(createElement(ToastContainer)))

// In each case the first code ends in a question or a refusal, which must still be standing after
// the two entries behind it have had their turn.
test.each([
  { name: 'an unknown code', code: '999', expected: { saleStatus: 'STATUS_SHOWING_PRODUCT_NOT_FOUND' } },
  {
    name: 'a price to type',
    code: '104',
    expected: { saleStatus: 'STATUS_WAITING_PRODUCT_PRICE', product: { name: 'DIVERSOS' }, productQuantity: 1 },
  },
  {
    name: 'a price list to choose',
    code: '103',
    settings: { pricelist: { active: true, askPriceListEverySale: true } },
    expected: { saleStatus: 'STATUS_SELECTING_PRICE_LIST', productCode: '103', productQuantity: 1 },
  },
  {
    name: 'a supervisor to come',
    code: '104',
    operator: { can_sell_variable_price_product: 0 },
    expected: { productCode: '104', productQuantity: 1 },
  },
])('$name is not pushed aside by the entries behind it', async ({ code, settings, operator, expected }) => {
  const { dispatch, sale } = await openCounter({ settings, operator })
  const can = await findCan()
  // All three start before any is awaited, so the second code and the touched can are already
  // waiting when the first one opens its question.
  await Promise.all([
    dispatch(runProductSearch(code, true)),
    dispatch(runProductSearch('3*101', true)),
    dispatch(selectProduct(can)),
  ])
  // `toMatchObject` ignores the other state fields, but an empty array matches only an empty one:
  // neither later entry may have left a line.
  expect(sale()).toMatchObject({ ...expected, productList: [] })
  await expect.poll(notices).toMatch(/\d leitura\(s\) não lançada\(s\) na venda \(a tela/)
})

test('a code that the database fails is told, and enters later', async () => {
  const { dispatch, lines } = await openCounter()
  const fail = () => {
    throw new Error('UnknownError')
  }
  // Dexie runs this hook for every row it reads from the table, so the throw breaks the code
  // lookup itself.
  db.productcode.hook('reading', fail)
  await dispatch(runProductSearch('101', true))
  db.productcode.hook('reading').unsubscribe(fail)
  await expect.poll(notices).toContain('Não foi possível lançar a leitura 101')
  // The same code again, now that the hook is gone: the failed reading must not block the next
  // one.
  await dispatch(runProductSearch('101', true))
  expect(lines()).toEqual(['1 x 4.5 REFRIGERANTE LATA'])
})

test('a touch that waited for its turn does not reach the next sale', async () => {
  const { dispatch, sale } = await openCounter()
  const can = await findCan()
  // Left unawaited on purpose, so that the reset below arrives while the touch is still waiting
  // behind the code.
  const entries = [dispatch(runProductSearch('103', true)), dispatch(selectProduct(can))]
  await dispatch(resetSaleState())
  await Promise.all(entries)
  expect(sale().productList).toEqual([])
})

test('a second Enter on a price does not answer the next question', async () => {
  // With these settings the first line is followed by the seller question, which a stray second
  // confirmation could dismiss.
  const { dispatch, sale, lines } = await openCounter({
    settings: { general: { activeSellerControl: true, askUserSellerOnStartSale: true } },
  })
  await dispatch(runProductSearch('104', true))
  dispatch(updateSaleReducer({ productPrice: 7 }))
  await Promise.all([dispatch(confirmProductPrice()), dispatch(confirmProductPrice())])
  expect(lines()).toEqual(['1 x 7 DIVERSOS'])
  expect(sale().saleStatus).toBe('STATUS_WAITING_USER_SELLER')
})
