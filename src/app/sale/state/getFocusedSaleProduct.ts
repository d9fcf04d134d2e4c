import { getUnitDecimals, isDivisibleProduct } from '@/helper/Function/product/units'
import type { ProductRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'

/** The product that the operator works on: the line being edited, else the product being entered, else the one found. */
export function getFocusedSaleProduct(sale: SceneSaleState): SaleProduct | ProductRecord | null {
  const { selectedProductListEditingIndex: editing, searchProductSelectedIndex: found } = sale
  if (editing !== null) return sale.productList[editing] ?? null
  return sale.product ?? (found === null ? null : (sale.searchProductResult[found] ?? null))
}

/** Whether a part of its unit can be typed as its quantity, though most are sold whole. */
export function isFocusedProductDivisible(sale: SceneSaleState): boolean {
  const product = getFocusedSaleProduct(sale)
  if (!product) return false
  if (!('quantity' in product)) return isDivisibleProduct(product)
  return getUnitDecimals(product.unit) === 0 && !Number.isInteger(product.quantity)
}
