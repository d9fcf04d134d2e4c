/** The cart as the scale under the bags sees it. */

import type { SaleProduct } from '@/type/SaleProduct'

/** Quantities closer than this are the same. */
export const SAME_QUANTITY = 0.000001

export interface SecurityLine {
  internal_uuid: string
  product_name: string
  quantity: number
  /** Grams for each unit of the quantity. */
  securityweight: number
  /** The line must be seen on the scale. */
  securityweightcheck: boolean
}

export interface CartDiff {
  added: SecurityLine[]
  removed: SecurityLine[]
  changed: (SecurityLine & { delta: number })[]
}

export function snapshotSecurityCart(productList: readonly SaleProduct[]): SecurityLine[] {
  return productList
    .filter(line => !line.cancelled)
    .map(line => ({
      internal_uuid: line.internal_uuid,
      product_name: line.product_name,
      quantity: line.quantity ?? 1,
      securityweight: Number(line.securityweight) || 0,
      securityweightcheck: Boolean(Number(line.securityweightcheck)),
    }))
}

export function diffSecurityCart(previous: readonly SecurityLine[], current: readonly SecurityLine[]): CartDiff {
  const before = new Map(previous.map(line => [line.internal_uuid, line.quantity]))
  const kept = new Set(current.map(line => line.internal_uuid))
  return {
    added: current.filter(line => !before.has(line.internal_uuid)),
    removed: previous.filter(line => !kept.has(line.internal_uuid)),
    changed: current
      .map(line => ({ ...line, delta: line.quantity - (before.get(line.internal_uuid) ?? line.quantity) }))
      .filter(({ delta }) => Math.abs(delta) > SAME_QUANTITY),
  }
}

const isUntracked = (line: SecurityLine) => !line.securityweightcheck

export function hasUntrackedCartChange({ added, removed, changed }: CartDiff): boolean {
  return [...added, ...removed, ...changed].some(isUntracked)
}

/** Something of unknown weight has left the cart. */
export function mayHaveDroppedBaseline({ removed, changed }: CartDiff): boolean {
  return removed.some(isUntracked) || changed.some(line => isUntracked(line) && line.delta < 0)
}
