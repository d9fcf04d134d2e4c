/*
 * Recognises a price consult by the phase among the status's traits.
 */
import type { SaleStatus } from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'

export function isPriceConsultStatus(status: SaleStatus | null): boolean {
  return getStatusTraits(status).phase === 'price'
}
