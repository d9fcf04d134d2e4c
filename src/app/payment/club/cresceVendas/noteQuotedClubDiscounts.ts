/*
 * Works out from a stored document's totals which part of each line's discount came from the club.
 * Amounts are split in whole cents under a cap for each line, and the result is a list of copies
 * with the shares turned back into money.
 */
import { splitWithinCaps, toCents } from '@/sale/totals/splitCents'
import type { CresceVendasDiscounts } from '@/type/clubs'
import type { SaleProduct } from '@/type/SaleProduct'
import { type ClubLine, findClubLine } from './findClubLine'

type StoredDiscounts = ClubLine & {
  idproduct: string
  total_discount?: number | null
  prorated_discount?: number | null
}

/** The lines of a stored document with the club's part of their discounts noted again: a document stores only what they add up to. */
export function noteQuotedClubDiscounts<Line extends StoredDiscounts>(
  lines: readonly Line[],
  { products = [], subtotal }: Partial<CresceVendasDiscounts>,
): (Line & Pick<SaleProduct, 'clubDiscount' | 'clubSaleDiscount'>)[] {
  const saleCents = lines.map(line => toCents(line.prorated_discount))
  const saleShares = splitWithinCaps(toCents(subtotal), saleCents)
  const productShares = lines.map(() => 0)
  for (const { code, discount_value } of products) {
    const idproduct = findClubLine(lines, code)?.idproduct
    // The line's total discount includes its share of the sale's discount, so that is taken off
    // first: 5.00 in total with 2.00 prorated leaves a cap of 300 cents. A code without a line
    // gives caps of 0.
    const caps = lines.map((line, index) =>
      line.idproduct === idproduct ? toCents(line.total_discount) - (saleCents[index] ?? 0) : 0,
    )
    for (const [index, share] of splitWithinCaps(toCents(discount_value), caps).entries()) productShares[index] = share
  }
  return lines.map((line, index) => ({
    ...line,
    clubDiscount: (productShares[index] ?? 0) / 100,
    clubSaleDiscount: (saleShares[index] ?? 0) / 100,
  }))
}
