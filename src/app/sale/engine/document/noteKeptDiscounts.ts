/*
 * Splits the discount stored on each line into what a club gave on products, what it gave on the
 * whole sale and what returned bottles paid. It counts in cents and caps each share at what the
 * line still has unexplained, so the order matters: the club's gift on the sale comes first,
 * vouchers take from the rest, and club products use only the part that is not prorated.
 */
import { parseJson } from '@/helper/Function/json'
import { sumBy } from '@/helper/Function/lists'
import { type ClubLine, findClubLine } from '@/payment/club/cresceVendas/findClubLine'
import { splitWithinCaps, toCents } from '@/sale/totals/splitCents'
import type { CresceVendasDiscounts } from '@/type/clubs'
import type { DocumentRecord } from '@/type/database'
import type { SaleProduct } from '@/type/SaleProduct'
import type { ReturnableProduct } from '@/type/SceneSale'

type StoredDiscounts = ClubLine & {
  idproduct: string
  total_discount?: number | null
  prorated_discount?: number | null
}

type KeptDiscounts = Pick<SaleProduct, 'clubDiscount' | 'clubSaleDiscount' | 'returnableDiscount'>

/**
 * The lines of a stored document with what a club and returned bottles gave noted on them again: a document stores only what
 * a line's discounts add up to, and the rest is the operators'.
 */
export function noteKeptDiscounts<Line extends StoredDiscounts>(
  lines: readonly Line[],
  document: Pick<DocumentRecord, 'crescevendas_promotions' | 'returnable_data'>,
): (Line & KeptDiscounts)[] {
  const club = parseJson<Partial<CresceVendasDiscounts>>(document.crescevendas_promotions, {})
  const vouchers = parseJson<ReturnableProduct[]>(document.returnable_data, [])
  const saleCents = lines.map(line => toCents(line.prorated_discount))
  const clubSaleShares = splitWithinCaps(toCents(club.subtotal), saleCents)
  const voucherShares = splitWithinCaps(
    sumBy(vouchers, ({ used, price }) => toCents(Number(used) * Number(price))),
    saleCents.map((cents, index) => cents - (clubSaleShares[index] ?? 0)),
  )
  const clubShares = lines.map(() => 0)
  // Several gifts may fall on one product, so each starts from what the earlier ones left in
  // clubShares. With no matching line, idproduct is undefined and all caps are 0.
  for (const { code, discount_value } of club.products ?? []) {
    const idproduct = findClubLine(lines, code)?.idproduct
    // All lines of the product share the gift: 1 given on two lines of 0.50 has caps of 50 and 50
    // cents.
    const caps = lines.map((line, index) =>
      line.idproduct === idproduct
        ? toCents(line.total_discount) - (saleCents[index] ?? 0) - (clubShares[index] ?? 0)
        : 0,
    )
    const shares = splitWithinCaps(toCents(discount_value), caps)
    for (const [index, share] of shares.entries()) clubShares[index] = (clubShares[index] ?? 0) + share
  }
  return lines.map((line, index) => ({
    ...line,
    clubDiscount: (clubShares[index] ?? 0) / 100,
    clubSaleDiscount: (clubSaleShares[index] ?? 0) / 100,
    returnableDiscount: (voucherShares[index] ?? 0) / 100,
  }))
}
