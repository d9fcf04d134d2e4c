// @vitest-environment jsdom

import { expect, test } from 'vitest'
import { DEMO_MERCAFACIL } from '../../../../standins/portal/outside/clubs'
import { openCheckout } from './checkoutFixture'

test('a club that the store gives up during a payment still hears of the purchase that has its discount', async () => {
  const { operate, rest, change, portal, sale } = await openCheckout({
    mercafacil: { active: true, ...DEMO_MERCAFACIL },
  })
  await operate('101 Enter F1')
  await expect.poll(() => sale().totalPromotion, { timeout: 10_000 }).toBeGreaterThan(0)
  await change({ mercafacil: { active: false, ...DEMO_MERCAFACIL } })
  await rest()
  await operate('#cash Enter')
  const count = async (call: string) =>
    (await portal.calls(`/relay/${DEMO_MERCAFACIL.serverUrl}/v2.2/transaction/${call}`)).length
  await expect.poll(() => count('confirm'), { timeout: 10_000 }).toBe(1)
  expect(await count('cancel')).toBe(0)
})
