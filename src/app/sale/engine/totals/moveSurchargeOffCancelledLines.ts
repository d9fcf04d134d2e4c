import type { SaleProduct } from '@/type/SaleProduct'

/** Moves what cancelled lines carried of a surcharge in reais to the other lines. */
export function moveSurchargeOffCancelledLines(
  _productList: readonly SaleProduct[],
  _cancelledIndexes: readonly number[],
): { productList: SaleProduct[]; moved: number } {
  throw new Error('moveSurchargeOffCancelledLines is not filled in yet')
}
