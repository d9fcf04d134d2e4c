import type { PreSale } from '@/type/SceneSale'

/** The Portal adds up quantities, and half a kilogram of cheese is one item, not half of one. */
export function countPreSaleItems(preSale: Pick<PreSale, 'totalquantity'> | null): number {
  return Math.ceil(Number((preSale?.totalquantity ?? 0).toFixed(3)))
}
