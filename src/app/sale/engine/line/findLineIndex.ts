import type { SaleProduct } from '@/type/SaleProduct'

/** Where a line stands: its identity wins over a position that may have moved meanwhile. */
export function findLineIndex(
  productList: readonly SaleProduct[],
  index: number | null | undefined,
  lineUuid: string | null | undefined,
): number {
  if (lineUuid) return productList.findIndex(line => line.internal_uuid === lineUuid)
  return index != null && productList[index] ? index : -1
}
