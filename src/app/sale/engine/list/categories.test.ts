import { expect, test } from 'vitest'
import { db } from '@/helper/Database'
import type { CategoryRecord, ProductRecord } from '@/type/database'
import { openTestSale } from '../openTestSale'
import { loadCategoryList, selectCategory } from './categories'

const SHELF = { idcategory: 'shelf', active: 1, name: 'Prateleira' } as CategoryRecord
const product = (idproduct: string, name: string, changes: Partial<ProductRecord> = {}) =>
  ({ idproduct, name, price: 1, active: 1, idcategory: 'shelf', ...changes }) as ProductRecord

test('a small and a very large category begin with the same names, and show no more than 500', async () => {
  const { dispatch, getState } = await openTestSale({ settings: { general: { saleModel: 'SALEMODEL_CATEGORIZED' } } })
  const listed = () => getState().SceneSale.filteredProductList.map(({ name }) => name)
  await db.category.add(SHELF)
  await db.product.bulkAdd([
    product('1', 'Zimbro'),
    product('2', 'Água'),
    product('3', 'abacaxi', { favorite: 1 }),
    product('4', 'Banana', { active: 0 }),
    product('5', 'Caju', { idcategory: 'other' }),
  ])
  await dispatch(loadCategoryList())
  expect(getState().SceneSale.categoryList.map(({ name }) => name)).toEqual(['FAVORITOS', 'Prateleira'])
  await dispatch(selectCategory(SHELF))
  expect(listed()).toEqual(['abacaxi', 'Água', 'Zimbro'])

  await db.product.bulkAdd(Array.from({ length: 600 }, (_, index) => product(`m${index}`, `Melão ${index}`)))
  await dispatch(selectCategory(SHELF))
  expect(listed().slice(0, 3)).toEqual(['abacaxi', 'Água', 'Melão 0'])
  expect(listed()).toHaveLength(500)
})
