/*
 * Shows the search field and, under it, one of three lists taken from the sale's state: what a
 * search found, the products of the open category, or the categories. The field and the tiles do
 * not talk to each other directly; typing and touching change the store, and the grid picks its
 * list anew from there. Both product lists go through the same component, which works out once
 * what all their tiles share: photos, prices, category names and whether to ask the quantity.
 */
import { type CSSProperties, useRef } from 'react'
import { Icon } from '@/core/kit/Icon'
import { useAppDispatch, useAppState } from '@/core/store'
import { isNumeric } from '@/helper/Function/numbers'
import type { PizzaStartingPrices } from '@/order/rules/getPizzaStartingPrices'
import { closeCategory } from '@/sale/engine/list/categories'
import { isPriceConsultStatus } from '@/sale/item/isPriceConsultStatus'
import { usePizzaStartingPrices } from '@/sale/screen/usePizzaStartingPrices'
import type { CategoryRecord, ProductRecord } from '@/type/database'
import { CategoryTile } from './CategoryTile'
import { isSelectionReady } from './isSelectionReady'
import { ProductTile } from './ProductTile'
import { SearchField } from './SearchField'
import { Tiles } from './Tiles'
import './selection.css'

/** The shop's shelves to touch: its categories, the products of one, or what a search found. */
export function SelectionGrid() {
  const isReady = useAppState(isSelectionReady)
  const category = useAppState(state => state.SceneSale.selectedCategory)
  // A number waits for its Enter.
  const isSearching = useAppState(
    ({ SceneSale: { interactiveHumanIn: text, saleStatus } }) =>
      text !== '' && (isPriceConsultStatus(saleStatus) || !isNumeric(text)),
  )
  const field = useRef<HTMLInputElement>(null)
  // A running search goes before an open category. With a category open, "arroz" shows what was
  // found, while "12" leaves the category standing, except in a price consult, where numbers
  // search as they are typed too.
  return (
    <section className={`card SelectionGrid ${isReady ? '' : 'resting'}`}>
      <SearchField field={field} isReady={isReady} />
      {isSearching ? <FoundProducts /> : category ? <CategoryProducts category={category} /> : <Categories />}
    </section>
  )
}

function Categories() {
  const categories = useAppState(state => state.SceneSale.categoryList)
  const hasIcons = useAppState(state => state.HelperSettings.general.showCategoryIcon)
  return (
    <Tiles items={categories} topic="categories">
      {category => <CategoryTile key={category.idcategory} category={category} hasIcon={hasIcons} />}
    </Tiles>
  )
}

function CategoryProducts({ category }: { category: CategoryRecord }) {
  const dispatch = useAppDispatch()
  // The list is already filtered in the store; nothing here compares it with the category, so
  // whoever selects a category must fill both.
  const products = useAppState(state => state.SceneSale.filteredProductList)
  return (
    <>
      <button
        type="button"
        className="category"
        style={{ '--tile': category.color || undefined } as CSSProperties}
        tabIndex={-1}
        onMouseDown={event => event.preventDefault()}
        onClick={() => dispatch(closeCategory())}
      >
        <Icon name="chevron-left" />
        {category.name}
      </button>
      <ProductTiles products={products} topic={category.idcategory} color={category.color} />
    </>
  )
}

function FoundProducts() {
  const products = useAppState(state => state.SceneSale.searchProductResult)
  // The result array serves as its own topic, so each new array is a new topic. No colour is
  // passed, which lets every tile take its product's own.
  return <ProductTiles products={products} topic={products} />
}

interface ProductTilesProps {
  products: readonly ProductRecord[]
  /**
   * Names what the list is about, apart from its items: a fixed word for the categories, the id of
   * an open category, or the result array of a search.
   */
  topic: unknown
  color?: string | null
}

function ProductTiles({ products, topic, color }: ProductTilesProps) {
  const categories = useAppState(state => state.SceneSale.categoryList)
  // Where no product has a photo, empty frames would only push the names apart.
  const hasPhotos = useAppState(state => state.HelperSettings.general.showProductPhoto) && products.some(hasPhoto)
  // With this on, a short touch asks the quantity just as a long one does.
  const asksQuantity = useAppState(state => state.HelperSettings.general.alwaysAskQuantity)
  const pizzaPrices = usePizzaPrices()
  // A search can bring products of several categories, so each tile's name is looked up by id. A
  // product without a category, or with one not in the list, gets an empty name.
  const names = new Map(categories.map(({ idcategory, name }) => [idcategory, name]))
  return (
    <Tiles items={products} topic={topic}>
      {product => (
        <ProductTile
          key={product.idproduct}
          product={product}
          color={color}
          categoryName={names.get(product.idcategory ?? '') ?? ''}
          hasPhoto={hasPhotos}
          pizzaPrices={pizzaPrices}
          asksQuantity={asksQuantity}
        />
      )}
    </Tiles>
  )
}

/**
 * A null, missing or empty address counts as no photo; one product with an address is enough to
 * give the whole list its frames.
 */
const hasPhoto = ({ urlphoto }: ProductRecord) => Boolean(urlphoto)

/** What the sizes of pizza begin at; null where no prices are shown. */
function usePizzaPrices(): PizzaStartingPrices | null {
  // A price consult shows prices even where the setting hides them, since they are what was asked
  // for.
  const areShown = useAppState(
    ({ HelperSettings, SceneSale }) =>
      HelperSettings.general.showProductPrice || isPriceConsultStatus(SceneSale.saleStatus),
  )
  // Called even when no prices are shown, because a hook must run on every render; the result is
  // dropped afterwards.
  const prices = usePizzaStartingPrices()
  return areShown ? prices : null
}
