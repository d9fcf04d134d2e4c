/*
 * Fills the three pizza tables and checks the map of lowest prices that is read back from them.
 */
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { openDatabase } from '@/helper/Database/openDatabase'
import type { PizzaFlavorRecord } from '@/type/database'
import { getPizzaStartingPrices } from './getPizzaStartingPrices'

test('a pizza begins at its cheapest flavour on offer; a size without flavours has no price', async () => {
  await openDatabase()
  await db.pizzasize.bulkAdd(['large', 'small'].map(idproduct => ({ idproduct, maxflavors: 2, displayorder: 0 })))
  const flavor = (idpizzaflavor: string, active: 0 | 1) =>
    ({ idpizzaflavor, name: idpizzaflavor, active }) as PizzaFlavorRecord
  await db.pizzaflavor.bulkAdd([flavor('cheese', 1), flavor('ham', 1), flavor('shrimp', 1), flavor('past', 0)])
  // Shrimp costs 0 and "past" is inactive, so neither counts, though both are cheaper than cheese:
  // large begins at 49.9, which is 4990 cents. Small has only the inactive flavour, so it stays in
  // the map with null instead of dropping out.
  await db.pizzaflavorprice.bulkAdd([
    { idproduct: 'large', idpizzaflavor: 'cheese', price: 49.9 },
    { idproduct: 'large', idpizzaflavor: 'ham', price: 52 },
    { idproduct: 'large', idpizzaflavor: 'shrimp', price: 0 },
    { idproduct: 'large', idpizzaflavor: 'past', price: 10 },
    { idproduct: 'small', idpizzaflavor: 'past', price: 10 },
  ])
  expect([...(await getPizzaStartingPrices())]).toEqual([
    ['large', 4990],
    ['small', null],
  ])
})
