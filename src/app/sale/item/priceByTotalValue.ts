/*
 * Turns an amount of money into a quantity and a price along one of two paths. Goods sold in parts
 * keep their catalogue price and the quantity is derived from the amount. Everything else keeps
 * its quantity and the price is derived in whole cents, with a second line taking up what does not
 * divide evenly. A price lowered this way must pass the discount limits of the item and of the
 * sale.
 */
import type { AppState } from '@/core/store'
import { parsePositiveNumber, roundDecimals } from '@/helper/Function/numbers'
import { getUnitDecimals, isFractionalProduct } from '@/helper/Function/product/units'
import { escapeHtml } from '@/helper/Function/text'
import { isDiscountWithinLimit, isItemDiscountOverLimit } from '@/sale/totals/discountLimit'
import type { ProductRecord } from '@/type/database'
import { isSoldByWeight } from './isSoldByWeight'

/** What an amount of money buys: so much at a price, and perhaps more units one cent cheaper. */
export interface ValuePurchase {
  quantity: number
  price: number
  /** Units of a second line at one cent less, so that both lines add up to the amount. */
  splitQuantity: number | null
  /**
   * The catalogue price for goods sold by quantity, even if the amount leads to the same price;
   * null for goods sold in parts or with a variable price.
   */
  priceBeforeManualEdit: number | null
}

const WHOLE_TOLERANCE = 1e-9

/** Turns the amount that the operator typed into quantity and price; a text says why it cannot be. */
export function priceByTotalValue(
  state: Pick<AppState, 'HelperSettings' | 'SceneSale'>,
  product: ProductRecord,
  catalogPrice: number,
): ValuePurchase | { refusal: string } {
  const { productTotalValue, productTotalValuePermissionUser, productQuantity, productList } = state.SceneSale
  const amount = Number(productTotalValue)
  const name = escapeHtml(product.name)
  const tooLittle = { refusal: `Valor insuficiente para ${name}.` }

  if (product.product_type === 'combo') return { refusal: 'Combo não pode ser vendido por valor.' }
  if (!product.variable_price) {
    // Also catches NaN, and keeps zero out of the division below.
    if (!(catalogPrice > 0)) return { refusal: `${name} está sem preço cadastrado.` }
    const isSoldInParts = Boolean(product.fractional_sale) && !['', 'UN'].includes((product.unit ?? '').toUpperCase())
    if (isSoldByWeight(product) || isFractionalProduct(product) || isSoldInParts) {
      const quantity = roundDecimals(amount / catalogPrice, getUnitDecimals(product.unit) || 3)
      if (quantity <= 0) return tooLittle
      return { quantity, price: catalogPrice, splitQuantity: null, priceBeforeManualEdit: null }
    }
  }

  const quantity = parsePositiveNumber(productQuantity) ?? 1
  const cents = Math.round(100 * amount)
  const isWhole = Math.abs(quantity - Math.round(quantity)) < WHOLE_TOLERANCE
  // Ten reais for three units give 333 cents each and 1 left over. A quantity such as 2.5 cannot
  // be split into units, so its price is simply rounded: 10 / 2.5 is 4.
  const unitCents = isWhole ? Math.floor(cents / Math.round(quantity)) : 0
  const unitPrice = unitCents >= 1 ? unitCents / 100 : roundDecimals(amount / quantity, 2)
  const leftoverCents = unitCents >= 1 ? cents - unitCents * Math.round(quantity) : 0
  if (unitPrice <= 0) return tooLittle

  const referencePrice = product.variable_price ? 0 : roundDecimals(catalogPrice, 2)
  // Only an amount below the catalogue total is a discount; a higher one skips both limits.
  if (referencePrice > 0 && cents < Math.round(100 * referencePrice * quantity)) {
    // The unrounded price is used so that the cents of a split do not distort the discount.
    const exactPrice = amount / quantity
    const permissionUser = productTotalValuePermissionUser
    const line = { price: referencePrice, quantity, price_before_manual_edit: null }
    if (isItemDiscountOverLimit(state.HelperSettings, line, { price: exactPrice }, {}, permissionUser)) {
      return { refusal: 'Valor abaixo do desconto máximo permitido para este item.' }
    }
    const loweredLine = { price: exactPrice, quantity, price_before_manual_edit: referencePrice }
    // The lowered entry is added to the existing lines, because this limit looks at the sale as a
    // whole.
    if (!isDiscountWithinLimit(state, { productList: [...productList, loweredLine], permissionUser })) {
      return { refusal: 'Valor abaixo do percentual máximo de desconto permitido.' }
    }
  }

  const priceBeforeManualEdit = referencePrice || null
  if (leftoverCents === 0) return { quantity, price: unitPrice, splitQuantity: null, priceBeforeManualEdit }
  // For 10.01 and three units, 2 cents are left over: two units at 3.34 and one at 3.33. The
  // remainder is smaller than the quantity, so the cheaper line has at least one unit.
  return {
    quantity: leftoverCents,
    price: roundDecimals(unitPrice + 0.01, 2),
    splitQuantity: Math.round(quantity) - leftoverCents,
    priceBeforeManualEdit,
  }
}
