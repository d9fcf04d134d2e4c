/*
 * Draws one product as a tile and sends its touches to selectProduct, where the last argument
 * tells whether to ask the quantity. A long press passes true whatever the setting says. The list
 * decides for all its tiles alike whether there are photos and prices; the price line then chooses
 * between a pizza's starting price and the product's own.
 */
import { type CSSProperties, memo } from 'react'
import { Pictogram } from '@/core/kit/Icon'
import { LongClick } from '@/core/kit/LongClick'
import { useAppDispatch } from '@/core/store'
import { formatNumber } from '@/helper/Function/numbers'
import { getOfferedPrice } from '@/helper/Function/product/getOfferedPrice'
import type { PizzaStartingPrices } from '@/order/rules/getPizzaStartingPrices'
import { selectProduct } from '@/sale/item/selectProduct'
import { ProductPhoto } from '@/sale/screen/ProductPhoto'
import type { ProductRecord } from '@/type/database'
import { getCategoryIcon } from './getCategoryIcon'

interface ProductTileProps {
  product: ProductRecord
  /** Of the open category; in a search each product has its own. */
  color?: string | null
  /** Stands where a product has no photo. */
  categoryName: string
  /**
   * Told for the whole list, so it may be true for a product without a photo; that one shows its
   * category's icon.
   */
  hasPhoto: boolean
  pizzaPrices: PizzaStartingPrices | null
  asksQuantity: boolean
}

/** A touch sells one, a long one asks how many. */
export const ProductTile = memo(function ProductTile(props: ProductTileProps) {
  // Only an undefined colour falls back to the product's own. An open category without a colour
  // passes null, which stays null and leaves the tile plain.
  const { product, color = product.color, categoryName, hasPhoto, pizzaPrices, asksQuantity } = props
  const dispatch = useAppDispatch()
  return (
    <LongClick
      role="button"
      className="ProductTile"
      style={{ '--tile': color || undefined } as CSSProperties}
      onClick={() => dispatch(selectProduct(product, null, asksQuantity))}
      onLongClick={() => dispatch(selectProduct(product, null, true))}
    >
      {hasPhoto && (
        <ProductPhoto address={product.urlphoto} icon={<Pictogram icon={getCategoryIcon(categoryName)} />} />
      )}
      <span className="name">{product.name}</span>
      {pizzaPrices && <Price product={product} pizzaPrices={pizzaPrices} />}
    </LongClick>
  )
})

function Price({ product, pizzaPrices }: { product: ProductRecord; pizzaPrices: PizzaStartingPrices }) {
  // Three answers: null is a pizza size with no flavour to sell, a number is its lowest price in
  // cents (3990 is shown as 39.90 in the local format), and undefined is a product outside the
  // map, priced below.
  const pizzaCents = pizzaPrices.get(product.idproduct)
  if (pizzaCents === null) return <span className="price note">Sem sabor disponível</span>
  if (pizzaCents !== undefined) {
    return (
      <span className="price">
        <small>A partir de R$</small> {formatNumber(pizzaCents / 100)}
      </span>
    )
  }
  const price = getOfferedPrice(product)
  // A variable price that is still 0 is unknown until the sale asks for it, so it is not shown as
  // free.
  return (
    <span className="price">
      <small>R$</small> {product.variable_price && !price ? '???' : formatNumber(price)}
    </span>
  )
}
