import type { SaleProduct } from '@/type/SaleProduct'

/** The line that the club means with a code: it answers the EAN or the PLU that it was sent. */
export function findClubLine(lines: readonly SaleProduct[], code: string | number): SaleProduct | undefined {
  return lines.find(
    ({ cancelled, product_ean, product_plu }) => !cancelled && [product_ean, product_plu].includes(String(code)),
  )
}
