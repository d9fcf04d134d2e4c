import type { SceneSaleState } from '@/type/SceneSale'
import type { SaleStatus } from '@/type/sale'

/** What the operator reads in a status. */
export function getStatusPrompt(_status: SaleStatus | null, _sale?: Partial<SceneSaleState> | null): string {
  throw new Error('getStatusPrompt is not filled in yet')
}
