/*
 * Runs the reading of names against a real write, with 1100 products so that it takes several
 * slices.
 */
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import type { ProductRecord } from '@/type/database'
import { getCatalogueNames } from './catalogueNames'

const createProduct = (number: number, name: string) => ({ idproduct: `p${1000 + number}`, name }) as ProductRecord

test('a write and the scan behind it get their turn while the names are read, and each product is there once', async () => {
  // The namesakes stand where the first slice ends.
  const products = Array.from({ length: 1100 }, (_, number) =>
    createProduct(number, number >= 490 && number < 520 ? 'Item 1490' : `Item ${1000 + number}`),
  )
  await db.product.bulkPut(products)

  const reading = getCatalogueNames()
  const scan = db.product.put(createProduct(0, 'Zimbro')).then(() => db.product.get('p1005'))
  expect(await Promise.race([reading.then(() => 'names'), scan.then(() => 'scan')])).toBe('scan')
  // The renamed product now sorts last and is met twice, yet keeps its first place, because
  // setting a key again does not move it in a Map.
  expect((await reading).ids).toEqual(products.map(({ idproduct }) => idproduct))
})
