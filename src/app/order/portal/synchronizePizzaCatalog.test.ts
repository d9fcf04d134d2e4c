/*
 * Runs the pizza catalog's synchronization against a scripted Portal, in steps that build on each
 * other: the first call stores the menu, and the later ones must answer false and leave it as it
 * was.
 */
import { deflateSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { getPizzaFlavorsForSize } from '@/order/rules/pizzaFlavors'
import { openTestSale } from '@/sale/engine/openTestSale'
import { synchronizePizzaCatalog } from './synchronizePizzaCatalog'

test('the menu is fetched once, and neither an unchanged nor a nonsensical answer touches it', async () => {
  const { portal } = await openTestSale()
  expect(await synchronizePizzaCatalog()).toBe(true)
  const menu = await getPizzaFlavorsForSize('pizza-grande')
  expect(menu?.flavors.map(({ name }) => name)).not.toContain('Trufada')
  expect(await synchronizePizzaCatalog()).toBe(false)

  for (const nonsense of [{}, [], { sizes: [{}], flavors: [], prices: [] }]) {
    // Packed as deflated base64, so that the content is what gets refused and not the packing.
    const data = deflateSync(JSON.stringify(nonsense)).toString('base64')
    await portal.script({ path: '/synchronize/pizza', times: 1, body: { data } })
    expect(await synchronizePizzaCatalog(true)).toBe(false)
  }
  expect(await getPizzaFlavorsForSize('pizza-grande')).toEqual(menu)
})
