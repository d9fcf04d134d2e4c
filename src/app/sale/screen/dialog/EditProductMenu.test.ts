// @vitest-environment jsdom

import { expect, test } from 'vitest'
import { openCheckout } from '@/sale/screen/checkoutFixture'

test.each([
  { what: 'a price', keys: '2 350' },
  { what: 'a quantity', keys: '1 3' },
])('behind $what that was changed, Enter alone means the newest line', async ({ keys }) => {
  const { operate, sale } = await openCheckout({ hotkey: { EDIT_PRODUCT: 75 } })
  await operate(`101 Enter 103 Enter 107 Enter ArrowUp ArrowUp EDIT_PRODUCT ${keys} Enter F5 Enter 050 Enter`)
  expect(sale().productList.map(({ total_discount }) => total_discount)).toEqual([0, 0, 0.5])
  expect(sale().productList[0]).not.toMatchObject({ quantity: 1, price: 4.5 })
})

test.each([
  { what: 'another command', keys: 'F5 Escape EDIT_PRODUCT' },
  { what: 'a cancellation that was asked about', keys: 'F3 Enter Escape EDIT_PRODUCT' },
  { what: 'a discount that was begun', keys: 'F5 Enter 050 Escape Escape EDIT_PRODUCT' },
  { what: 'the price', keys: 'EDIT_PRODUCT 2 Escape EDIT_PRODUCT' },
])('behind $what, taken back, the line that the arrows chose gets the quantity', async ({ keys }) => {
  const { operate, sale } = await openCheckout({ hotkey: { EDIT_PRODUCT: 75 } })
  await operate(`101 Enter 103 Enter 107 Enter ArrowUp ArrowUp ${keys} 1 3 Enter`)
  expect(sale().productList.map(({ quantity }) => quantity)).toEqual([3, 1, 1])
})
