import type { EntryMethod } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'

/** How the line being entered came in: stored with it. */
export function getProductEntryMethod({ labelWeight, productEntryMethod }: SceneSaleState): EntryMethod {
  return (labelWeight ?? 0) > 0 ? 'scale_label' : (productEntryMethod ?? 'manual')
}
