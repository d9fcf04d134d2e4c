import type { AppThunk } from '@/core'
import type { SaleStatus } from '@/type/sale'

/** A consult released by a supervisor ends after this long without a change. */
export const PRICE_CONSULT_IDLE_MS = 15_000

export function isPriceConsultStatus(status: SaleStatus | null): boolean {
  return status === 'STATUS_WAITING_CONSULT_PRICE' || status === 'STATUS_SEARCHING_PRODUCT_CONSULTING'
}

export function enterPriceConsult(_onReleased?: () => void): AppThunk<Promise<void>> {
  throw new Error('enterPriceConsult is not filled in yet')
}

export function startNewPriceConsult(): AppThunk<Promise<void>> {
  throw new Error('startNewPriceConsult is not filled in yet')
}

export function leavePriceConsult(): AppThunk<Promise<void>> {
  throw new Error('leavePriceConsult is not filled in yet')
}
