/*
 * Lists the products that a search found, with prices and, if the settings ask for it, stocks. The
 * results, the active index and the quantity come from the store, and the shared list draws the
 * rows. Stocks are asked for separately, after a pause, and fill in once they arrive, so the list
 * never waits for them. Pizza sizes take their price from a map of starting prices, not from the
 * product.
 */
import { memo, useEffect, useState } from 'react'
import { useAppState } from '@/core/store'
import { getProductStockList } from '@/helper/Function/lookup/portalLookups'
import { formatMoney, formatNumber, parseNumber } from '@/helper/Function/numbers'
import { formatQuantity } from '@/helper/Function/product/units'
import { usePizzaStartingPrices } from '@/sale/screen/usePizzaStartingPrices'
import type { FoundProduct } from '@/type/SceneSale'
import { SALEMODEL_PRICECHECKER, STATUS_SEARCHING_PRODUCT, STATUS_SEARCHING_PRODUCT_CONSULTING } from '@/type/sale'
import { SearchList } from './SearchList'

const STOCK_DELAY_MS = 1000

/** The products found by name or code. */
export function SearchProductList() {
  const isSearching = useAppState(
    ({ SceneSale: { saleStatus } }) =>
      saleStatus === STATUS_SEARCHING_PRODUCT || saleStatus === STATUS_SEARCHING_PRODUCT_CONSULTING,
  )
  return isSearching ? <ProductResults /> : null
}

function ProductResults() {
  const products = useAppState(state => state.SceneSale.searchProductResult)
  const activeIndex = useAppState(state => state.SceneSale.searchProductSelectedIndex)
  // Only the price checker multiplies by the typed quantity. Elsewhere, and for a text that is no
  // number, it is 1.
  const quantity = useAppState(({ HelperSettings, SceneSale }) =>
    HelperSettings.general.saleModel === SALEMODEL_PRICECHECKER ? (parseNumber(SceneSale.searchQuantity) ?? 1) : 1,
  )
  const stocks = useStocks(products)
  const pizzaPrices = usePizzaStartingPrices()
  // Before the first answer nothing is denied: each scan at the price checker would darken the screen.
  const [unanswered] = useState(products)
  // Compared by identity: a new empty array is an answer and shows the empty text, while the array
  // from mounting shows nothing.
  if (products.length === 0 && products === unanswered) return null
  return (
    <SearchList
      size="xl"
      items={products}
      renderItem={product => (
        <ProductResult
          product={product}
          quantity={quantity}
          pizzaCents={pizzaPrices.get(product.idproduct)}
          stock={stocks?.get(product.idproduct)}
          showStock={stocks !== null}
        />
      )}
      activeIndex={activeIndex}
      indexField="searchProductSelectedIndex"
      emptyText="Nenhum produto foi encontrado na busca"
    />
  )
}

interface ProductResultProps {
  product: FoundProduct
  quantity: number
  /** What a size of pizza begins at; null without a flavour, undefined for any other product. */
  pizzaCents: number | null | undefined
  showStock: boolean
  stock: number | undefined
}

/**
 * The active index is not among the props, so moving the mark through a long result does not draw
 * the contents of the rows again.
 */
const ProductResult = memo(function ProductResult({
  product,
  quantity,
  pizzaCents,
  showStock,
  stock,
}: ProductResultProps) {
  return (
    <>
      <div className="found">
        <strong>{product.name}</strong>
        {product.code && <small>Código: {product.code}</small>}
      </div>
      <div className="amounts">
        <SearchListProductPrice pizzaCents={pizzaCents} product={product} quantity={quantity} />
        {showStock && <small>Estoque: {stock === undefined ? '...' : formatNumber(stock, 0)}</small>}
      </div>
    </>
  )
})

/**
 * Null and undefined part ways here: null is a pizza size that cannot be sold now, undefined sends
 * the product on to its own price. Starting prices are in cents, so 2590 is shown from 25.9.
 */
function SearchListProductPrice({ product, quantity, pizzaCents }: Omit<ProductResultProps, 'showStock' | 'stock'>) {
  if (pizzaCents === null) return <small>Sem sabor disponível</small>
  if (pizzaCents !== undefined) {
    return (
      <strong>
        <small>A partir de R$</small> {formatNumber(pizzaCents / 100)}
      </strong>
    )
  }
  const price = product.price ?? 0
  // One unit shows its price alone. For 3 units at 4.5 the unit price stands above and the total
  // of 13.5 below.
  if (quantity === 1) {
    return (
      <strong>
        <small>R$</small> {formatNumber(price)}
      </strong>
    )
  }
  return (
    <>
      <small>
        {formatMoney(price)} {product.unit}
      </small>
      <strong>
        {formatQuantity(quantity, product.unit)} {product.unit} = {formatMoney(price * quantity)}
      </strong>
    </>
  )
}

/** The stock of what is on screen, asked once the operator has stopped typing; null when it is not to be shown. */
function useStocks(products: readonly FoundProduct[]): Map<string, number> | null {
  const isShown = useAppState(state => state.HelperSettings.stock.showStockOnProductConsult)
  const [stocks, setStocks] = useState(new Map<string, number>())
  // Each new result clears the timer of the last one, so typing quickly sends a single request, a
  // second after the last result came in.
  useEffect(() => {
    if (!isShown || products.length === 0) return
    // Clearing the timer cannot stop a request already sent; this flag keeps its late answer from
    // replacing the stocks of a newer result.
    let isCurrent = true
    const timer = window.setTimeout(async () => {
      const wanted = products.map(({ idproduct, code }) => ({ idproduct, plucode: code }))
      // Without an answer the last known stocks stay.
      const found = await getProductStockList(wanted).catch(() => null)
      // The new map replaces the old one whole. A product without an entry shows '...' in place of
      // a number.
      if (found && isCurrent) setStocks(new Map(found.map(({ idproduct, stock }) => [idproduct, Number(stock)])))
    }, STOCK_DELAY_MS)
    return () => {
      isCurrent = false
      window.clearTimeout(timer)
    }
  }, [products, isShown])
  // Null hides the stock line, while an empty map shows it with '...' until the answer comes.
  return isShown ? stocks : null
}
