/*
 * Draws a section for each category with a card for each product, and turns a tap on a card into
 * an entry in the sale. CatalogCategoryRail relies on this markup: it reads data-category from the
 * headings and finds a section by its position, so the sections must keep the order of the
 * categories. What holds for the whole menu, such as photos, prices and a closed table, is read
 * once in the list and handed down to the cards.
 */
import { Icon } from '@/core/kit/Icon'
import { showFastMessage } from '@/core/notice/showFastMessage'
import { type AppThunk, useAppDispatch, useAppState } from '@/core/store'
import { isTableClosed, TABLE_NOT_READY } from '@/order/table/callWaiter'
import { getFixedTable } from '@/order/table/keepTable'
import { selectProduct } from '@/sale/item/selectProduct'
import { describeGuestPrice } from '@/sale/screen/describeGuestPrice'
import { ProductPhoto } from '@/sale/screen/ProductPhoto'
import { usePizzaStartingPrices } from '@/sale/screen/usePizzaStartingPrices'
import type { ProductRecord } from '@/type/database'
import { type CatalogCategory, getDisplayName } from './loadCatalogCategories'

/**
 * Each pair joins a flag of the product record to the word that guests read; the order here is the
 * order on the card. The const assertion keeps the flags as literal names, so that they can index
 * a ProductRecord.
 */
const RESTRICTIONS = [
  ['vegetarian', 'vegetariano'],
  ['vegan', 'vegano'],
  ['organic', 'orgânico'],
  ['glutenfree', 'sem glúten'],
  ['sugarfree', 'sem açúcar'],
] as const

export function CatalogProductList({ categories }: { categories: readonly CatalogCategory[] }) {
  const hasPhotos = useAppState(
    ({ HelperSettings: { catalog, general } }) => catalog.showProductPhoto || general.showProductPhoto,
  )
  const hasPrices = useAppState(state => state.HelperSettings.general.showProductPrice)
  const isClosed = useAppState(isTableClosed)
  const pizzaPrices = usePizzaStartingPrices()
  // This return has to stay below the hooks: React needs the same hooks in each render, and the
  // live query can turn an empty menu into a full one.
  if (categories.length === 0) {
    return (
      <p className="empty">
        <Icon name="utensils" />
        Nenhum item disponível no cardápio neste momento.
      </p>
    )
  }
  return categories.map(({ idcategory, name, products }) => (
    <section key={idcategory}>
      <h2 data-category={idcategory}>{name}</h2>
      <div className={`cards ${hasPhotos ? '' : 'wide'}`}>
        {products.map(product => (
          <CatalogCard
            key={product.idproduct}
            product={product}
            hasPhoto={hasPhotos}
            price={hasPrices ? describeGuestPrice(product, pizzaPrices) : null}
            isClosed={isClosed}
          />
        ))}
      </div>
    </section>
  ))
}

interface CardProps {
  product: ProductRecord
  hasPhoto: boolean
  price: string | null
  isClosed: boolean
}

function CatalogCard({ product, hasPhoto, price, isClosed }: CardProps) {
  const dispatch = useAppDispatch()
  // An empty array adds nothing in flatMap, so flags that are not set vanish. With vegan and
  // sugarfree set this gives "vegano, sem açúcar", which the card shows as "Vegano, sem açúcar";
  // with none it is empty and the card leaves the line out.
  const restrictions = RESTRICTIONS.flatMap(([flag, word]) => (product[flag] ? word : [])).join(', ')
  // Preventing the default of the mouse press keeps the card from taking the focus, which stays
  // where it was.
  return (
    <button
      type="button"
      className="CatalogCard"
      disabled={isClosed}
      onMouseDown={event => event.preventDefault()}
      onClick={() => dispatch(order(product))}
    >
      {hasPhoto && <ProductPhoto address={product.urlphoto} icon={<Icon name="utensils" />} />}
      <strong>{getDisplayName(product)}</strong>
      {product.description && <span className="description">{product.description}</span>}
      {restrictions && <span className="extras">{restrictions.replace(/^./, first => first.toUpperCase())}</span>}
      <span className="price">
        {price}
        {!isClosed && <Icon name="plus" />}
      </span>
    </button>
  )
}

function order(product: ProductRecord): AppThunk {
  return (dispatch, getState) => {
    // Read at the tap and not at the render. A fixed table whose presale is not selected yet gets
    // a warning and no product. The closed table is tested again although the card is disabled
    // then, since it may have closed after the last render; such a tap does nothing.
    const state = getState()
    if (getFixedTable(state) && !state.SceneSale.selectedPreSale) showFastMessage(TABLE_NOT_READY, 'warning')
    else if (!isTableClosed(state)) dispatch(selectProduct(product))
  }
}
