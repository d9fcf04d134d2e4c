import type { ProductRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'

/** The product that the operator works on: the edited line, the one being entered, or the one found. */
export function getFocusedSaleProduct(_sale: SceneSaleState): SaleProduct | ProductRecord | null {
  throw new Error('getFocusedSaleProduct is not filled in yet')
}
