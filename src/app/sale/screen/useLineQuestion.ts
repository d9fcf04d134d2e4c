import { useAppState } from '@/core/store'
import type { SaleStatus } from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'

/** The status while the operator is asked to choose a line of the sale, who must then see it; else null. */
export function useLineQuestion(): SaleStatus | null {
  return useAppState(({ SceneSale: { saleStatus } }) =>
    getStatusTraits(saleStatus).asks === 'line' ? saleStatus : null,
  )
}
