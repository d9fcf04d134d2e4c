import type { SaleEntry, SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'

/** Makes a line of the sale from a product and the data of its entry; the sale stays as it is. */
export async function buildSaleProduct(_sale: SceneSaleState, _entry: SaleEntry): Promise<SaleProduct> {
  throw new Error('buildSaleProduct is not filled in yet')
}
