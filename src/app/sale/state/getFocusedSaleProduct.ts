import type { ProductRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'

/** The product that the operator works on: the line being edited, else the product being entered, else the one found. */
export function getFocusedSaleProduct(sale: SceneSaleState): SaleProduct | ProductRecord | null {
  const { selectedProductListEditingIndex: editing, searchProductSelectedIndex: found } = sale
  if (editing !== null) return sale.productList[editing] ?? null
  return sale.product ?? (found === null ? null : (sale.searchProductResult[found] ?? null))
}
