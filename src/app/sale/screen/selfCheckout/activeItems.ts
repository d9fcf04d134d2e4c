/*
 * Leaves out cancelled lines, which stay in the product list, and keeps the others in order.
 */
import type { SaleProduct } from '@/type/SaleProduct'

export function getActiveItems(productList: readonly SaleProduct[]): SaleProduct[] {
  return productList.filter(line => !line.cancelled)
}

export function countActiveItems(productList: readonly SaleProduct[]): number {
  return getActiveItems(productList).length
}
