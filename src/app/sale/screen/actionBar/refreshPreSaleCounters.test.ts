// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import { refreshPreSaleCounters } from './refreshPreSaleCounters'

// The second case leaves preSaleCounterWait out of its row, so the default of null in the
// parameters stands in for it. Both cases expect null for the default kind, which these settings
// do not turn on.
test.each([
  { name: 'waiting sales are counted', activePortal: true, preSaleCounterWait: 0 },
  { name: 'where the store has not granted them, their button has no count', activePortal: false },
])('$name', async ({ activePortal, preSaleCounterWait = null }) => {
  const { dispatch, sale } = await openTestSale({ settings: { waitsale: { active: true, activePortal } } })
  await dispatch(refreshPreSaleCounters())
  expect(sale()).toMatchObject({ preSaleCounterDefault: null, preSaleCounterWait })
})
