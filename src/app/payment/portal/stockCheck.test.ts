// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { openTestSale } from '@/sale/engine/openTestSale'
import { checkProductStock } from './stockCheck'

// A quantity of 0 is a real answer and falls short, while an absent or non-numeric one proves
// nothing. '3' against 3 is enough: only less than the required quantity is insufficient.
test.each([
  { body: { quantity: 2 }, status: 'insufficient' },
  { body: { quantity: 0 }, status: 'insufficient' },
  { body: { quantity: '3' }, status: 'ok' },
  { body: {}, status: 'unverified' },
  { body: { quantity: 'indisponível' }, status: 'unverified' },
])('three units against $body: $status', async ({ body, status }) => {
  const { portal } = await openTestSale()
  await portal.script({ path: '/product/stock', body })
  expect(await checkProductStock('rice', 3)).toMatchObject({ status })
})

test('a Portal that is silent for five seconds leaves the stock unverified', async () => {
  const { portal } = await openTestSale()
  // The scripted quantity of 0 would give 'insufficient' if it were waited for, so 'unverified'
  // shows that the time limit came first.
  await portal.script({ path: '/product/stock', delayMs: 8000, body: { quantity: 0 } })
  expect(await checkProductStock('rice', 3)).toEqual({ status: 'unverified' })
})
