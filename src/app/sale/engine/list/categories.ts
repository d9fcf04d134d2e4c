import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { CategoryRecord, ProductRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'

/** Stands among the categories and holds the favourite products. */
const FAVORITES: CategoryRecord = {
  idcategory: 'FAVORITE',
  active: 1,
  name: 'FAVORITOS',
  fancyname: 'FAVORITOS',
  color: '#edd147',
}

const MAX_PRODUCTS = 500

const byName = (a: { name: string }, b: { name: string }) => a.name.localeCompare(b.name, 'pt-BR')

/** Lists the categories that hold products, the favourites first. */
export function loadCategoryList(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isOffered = getOfferTest(getState().HelperSettings)
    const categories = await db.category.where('active').equals(1).toArray()
    const hasProducts = await Promise.all(
      categories.map(({ idcategory }) => db.product.where({ idcategory }).filter(isOffered).first()),
    )
    const hasFavorites = await db.product.where({ favorite: 1 }).first()
    const categoryList = categories.filter((_category, index) => hasProducts[index]).sort(byName)
    dispatch(updateSaleReducer({ categoryList: hasFavorites ? [FAVORITES, ...categoryList] : categoryList }))
  }
}

/** Whether a product has a tile here: perhaps only those of the catalogue have one. */
function getOfferTest({ general }: HelperSettings): (product: ProductRecord) => boolean {
  return ({ statuscatalog }) => !general.showOnlyCatalogProducts || statuscatalog === 'active'
}

/** Shows the products of a category, at the prices of the chosen price list. */
export function selectCategory(category: CategoryRecord): AppThunk<Promise<unknown>> {
  return runSaleCommand(async (dispatch, getState) => {
    const listed = await listProducts(category, getState().HelperSettings)
    const filteredProductList = await priceProducts(listed, getState().SceneSale.selectedPriceList?.idpricelist)
    dispatch(updateSaleReducer({ selectedCategory: category, filteredProductList }))
  })
}

/** The first of them by name. A finger that knows the shelf touches a product 200 ms later: it is read once. */
function listProducts({ idcategory }: CategoryRecord, settings: HelperSettings): Promise<ProductRecord[]> {
  const products =
    idcategory === FAVORITES.idcategory
      ? db.product.where('[active+favorite]').equals([1, 1])
      : db.product.where('[active+idcategory]').equals([1, idcategory])
  const name = `products of ${idcategory} ${settings.general.showOnlyCatalogProducts}`
  return readUntilChanged(name, ['product'], async () =>
    (await products.toArray()).filter(getOfferTest(settings)).sort(byName).slice(0, MAX_PRODUCTS),
  )
}

async function priceProducts(products: ProductRecord[], idpricelist: string | undefined): Promise<ProductRecord[]> {
  if (!idpricelist) return products
  const keys = products.map(({ idproduct }) => [idpricelist, idproduct])
  const rows = await db.pricelistproduct.where('[idpricelist+idproduct]').anyOf(keys).toArray()
  const prices = new Map(rows.map(({ idproduct, price }) => [idproduct, price]))
  return products.map(product => ({ ...product, price: prices.get(product.idproduct) ?? product.price }))
}

export function closeCategory(): AppThunk<void> {
  return dispatch => {
    dispatch(updateSaleReducer({ filteredProductList: [], selectedCategory: null }))
  }
}
