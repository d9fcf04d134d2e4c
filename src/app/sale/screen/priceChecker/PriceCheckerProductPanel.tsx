/*
 * Shows the consulted product's name and price, with its photo if the settings ask for it; without
 * a product the card stays, empty.
 */
import type { CSSProperties } from 'react'
import { useAppState } from '@/core/store'
import { describeGuestPrice } from '@/sale/screen/describeGuestPrice'
import { ProductPhoto } from '@/sale/screen/ProductPhoto'
import { usePizzaStartingPrices } from '@/sale/screen/usePizzaStartingPrices'

/**
 * Hands the number of characters to the stylesheet: 'Suco' sets --length to 4. The cast is needed
 * because the style type knows no custom properties.
 */
const fitTo = (text: string) => ({ '--length': text.length }) as CSSProperties

export function PriceCheckerProductPanel() {
  const product = useAppState(state => state.SceneSale.product)
  const hasPhoto = useAppState(state => state.HelperSettings.general.showProductPhoto)
  const pizzaPrices = usePizzaStartingPrices()
  if (!product) return <section className="card PriceCheckerProductPanel" />
  const price = describeGuestPrice(product, pizzaPrices)
  return (
    <section className="card PriceCheckerProductPanel">
      {hasPhoto && <ProductPhoto address={product.urlphoto} />}
      <div className="texts">
        <h1 style={fitTo(product.name)}>{product.name}</h1>
        <output style={fitTo(price)}>{price}</output>
      </div>
    </section>
  )
}
