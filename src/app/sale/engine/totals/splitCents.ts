import type { SaleProduct } from '@/type/SaleProduct'

/** Splits whole cents over the weights; the shares add up to the amount. */
export function splitByLargestRemainder(_amountCents: number, _weights: readonly number[]): number[] {
  throw new Error('splitByLargestRemainder is not filled in yet')
}

/** The shares of an amount by product. */
export function splitByLargestRemainderByProduct(
  _amountCents: number,
  _items: readonly { product: { idproduct: string }; subtotalCents: number }[],
  _totalCents: number,
): Map<string, number> {
  throw new Error('splitByLargestRemainderByProduct is not filled in yet')
}

/** Splits an amount in proportion to the caps; no share exceeds its cap. */
export function splitWithinCaps(_amountCents: number, _capsCents: readonly number[]): number[] {
  throw new Error('splitWithinCaps is not filled in yet')
}

/** Reais as whole cents. */
export function toCents(_value: unknown): number {
  throw new Error('toCents is not filled in yet')
}

/** What a line is worth after discount and promotion. */
export function getLineNetCents(_line: SaleProduct): number {
  throw new Error('getLineNetCents is not filled in yet')
}
