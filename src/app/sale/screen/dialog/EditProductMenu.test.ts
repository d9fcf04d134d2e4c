// @vitest-environment jsdom

import { expect, test } from 'vitest'
import { openCheckout } from '@/sale/screen/checkoutFixture'

test.each([
  { what: 'another command', keys: 'F5 Escape EDIT_PRODUCT' },
  { what: 'a cancellation that was asked about', keys: 'F3 Enter Escape EDIT_PRODUCT' },
  { what: 'a discount that was begun', keys: 'F5 Enter 050 Escape Escape EDIT_PRODUCT' },
  { what: 'the price', keys: 'EDIT_PRODUCT 2 Escape EDIT_PRODUCT' },
])('behind $what, taken back, the line that the arrows chose gets the quantity', async ({ keys }) => {
  const { operate, sale } = await openCheckout({ hotkey: { EDIT_PRODUCT: 75 } })
  // In the keys after the case's own, 1 is the hotkey of Quantidade and 3 the new quantity. Of the
  // three lines entered, the two ArrowUp chose the first, so a 3 in another place means the choice
  // was lost.
  await operate(`101 Enter 103 Enter 107 Enter ArrowUp ArrowUp ${keys} 1 3 Enter`)
  expect(sale().productList.map(({ quantity }) => quantity)).toEqual([3, 1, 1])
})
