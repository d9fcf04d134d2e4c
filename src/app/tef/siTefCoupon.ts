import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'

/** Read at the next start: the charges of a stored sale are then confirmed and not undone. */
const SALE_RECORD_KEY = 'sitef_dadosTransacao'

/** All charges of one sale carry the same coupon. */
export function openSiTefCoupon(): string {
  const known = parseJson<{ CupomFiscal?: string }>(storage.getItem(SALE_RECORD_KEY))?.CupomFiscal
  if (known) return known
  const CupomFiscal = String(Date.now())
  storage.setItem(SALE_RECORD_KEY, JSON.stringify({ CupomFiscal }))
  return CupomFiscal
}

export function isSiTefCouponOpen(): boolean {
  return storage.getItem(SALE_RECORD_KEY) !== null
}

export function closeSiTefCoupon(): void {
  storage.removeItem(SALE_RECORD_KEY)
}
