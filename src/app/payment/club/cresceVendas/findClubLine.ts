export interface ClubLine {
  cancelled?: boolean | null
  product_ean?: string | null
  product_plu?: string | null
}

/** The line that the club means with a code: it answers the EAN or the PLU that it was sent. */
export function findClubLine<Line extends ClubLine>(lines: readonly Line[], code: string | number): Line | undefined {
  return lines.find(
    ({ cancelled, product_ean, product_plu }) => !cancelled && [product_ean, product_plu].includes(String(code)),
  )
}
