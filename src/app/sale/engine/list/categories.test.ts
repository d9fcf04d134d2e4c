// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { openTestSale } from '@/sale/engine/openTestSale'
import type { CategoryRecord, ProductRecord } from '@/type/database'
import type { SettingsPatch } from '@/type/HelperSettings'
import { loadCategoryList, selectCategory } from './categories'

/**
 * The cast lets the fixture leave out the record's other fields. Product 5 points at a category
 * without a record, so it gets no tile.
 */
const SHELF = { idcategory: 'shelf', active: 1, name: 'Prateleira' } as CategoryRecord
const product = (idproduct: string, name: string, changes: Partial<ProductRecord> = {}) =>
  ({ idproduct, name, price: 1, active: 1, idcategory: 'shelf', ...changes }) as ProductRecord

// Covers the order of work in the listing: products are sorted by name first and cut to 500
// afterwards.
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
  // The category list is built from the database at this moment, so the records have to be added
  // first.
  await dispatch(loadCategoryList())
  expect(getState().SceneSale.categoryList.map(({ name }) => name)).toEqual(['FAVORITOS', 'Prateleira'])
  await dispatch(selectCategory(SHELF))
  // Neither the small initial of "abacaxi" nor the accent of "Água" pushes a name to the end. The
  // inactive "Banana" is missing.
  expect(listed()).toEqual(['abacaxi', 'Água', 'Zimbro'])

  // Together with the three active products this makes 603 on the shelf, enough to pass the limit.
  await db.product.bulkAdd(Array.from({ length: 600 }, (_, index) => product(`m${index}`, `Melão ${index}`)))
  await dispatch(selectCategory(SHELF))
  // "Melão 0" was added after "Zimbro" and still comes third, so the second selection read the
  // changed table again.
  expect(listed().slice(0, 3)).toEqual(['abacaxi', 'Água', 'Melão 0'])
  expect(listed()).toHaveLength(500)
})

/**
 * The id doubles as the name, so a test can open a category by the name it expects to see.
 */
const category = (idcategory: string) => ({ idcategory, name: idcategory, active: 1 as const })

async function openShelves(settings: SettingsPatch['general']) {
  const counter = await openTestSale({
    settings: { general: { saleModel: 'SALEMODEL_CATEGORIZED', ...settings } },
    records: {
      category: [
        category('Pizzas'),
        category('Padaria'),
        category('Bebidas'),
        category('Vazia'),
        { ...category('Antiga'), active: 0 },
      ],
      product: [
        product('Suco', 'Suco', { idcategory: 'Bebidas', favorite: 1, statuscatalog: 'active' }),
        product('Água', 'Água', { idcategory: 'Bebidas', statuscatalog: 'active' }),
        product('Pão', 'Pão', { idcategory: 'Padaria', statuscatalog: 'hidden' }),
        product('Pizza', 'Pizza', { idcategory: 'Pizzas', statuscatalog: 'active' }),
        product('Refresco', 'Refresco', { idcategory: 'Bebidas', favorite: 1, active: 0, statuscatalog: 'active' }),
      ],
      pizzasize: [{ idproduct: 'Pizza', maxflavors: 2, displayorder: 1 }],
      pricelistproduct: [{ idpricelistproduct: '1', idpricelist: 'club', idproduct: 'Suco', price: 8 }],
    } as never,
  })
  // Runs before the names are taken below: `categories` is a snapshot of this one load.
  await counter.dispatch(loadCategoryList())
  return {
    ...counter,
    categories: counter.sale().categoryList.map(({ name }) => name),
    // Selects the category anew on each call, so a price list chosen in between shows in the
    // prices.
    open: async (idcategory: string) => {
      await counter.dispatch(selectCategory(category(idcategory)))
      return counter.sale().filteredProductList.map(({ name, price }) => `${name} ${price}`)
    },
  }
}

test('favourites come first, then the categories that hold something, each with its products by name', async () => {
  const { categories, open, fill } = await openShelves({})
  // "Vazia" holds no product and "Antiga" is inactive, so neither is listed.
  expect(categories).toEqual(['FAVORITOS', 'Bebidas', 'Padaria', 'Pizzas'])
  // "Refresco" is a favourite too, but inactive. The id alone makes the listing take the
  // favourites.
  expect(await open('FAVORITE')).toEqual(['Suco 1'])
  await fill({ selectedPriceList: { idpricelist: 'club' } as never })
  // The club has a price of 8 for "Suco"; "Água" has no row there and keeps its own price of 1.
  expect(await open('Bebidas')).toEqual(['Água 1', 'Suco 8'])
})

test('what is not in the catalogue has no tile, nor a category of its own', async () => {
  const { categories, open } = await openShelves({ showOnlyCatalogProducts: true })
  // The one product of "Padaria" is hidden, which takes the whole category out.
  expect(categories).toEqual(['FAVORITOS', 'Bebidas', 'Pizzas'])
  // Opened directly, the category is still empty: the catalogue test applies to the products as
  // well as to the category list.
  expect(await open('Padaria')).toEqual([])
})
