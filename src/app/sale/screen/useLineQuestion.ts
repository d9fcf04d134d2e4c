import { useAppState } from '@/core/store'
import * as is from '@/type/sale'

const ASKING_FOR_LINE: readonly (is.SaleStatus | null)[] = [
  is.STATUS_CANCELLING_PRODUCT,
  is.STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION,
  is.STATUS_WAITING_PRODUCT_NOTE_SELECTION,
  is.STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION,
]

/** The status while the operator is asked to choose a line of the sale, who must then see it; else null. */
export function useLineQuestion(): is.SaleStatus | null {
  return useAppState(({ SceneSale: { saleStatus } }) => (ASKING_FOR_LINE.includes(saleStatus) ? saleStatus : null))
}
