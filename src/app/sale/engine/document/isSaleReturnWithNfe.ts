import type { SceneSaleState } from '@/type/SceneSale'
import { OPERATION_SALE_RETURN } from '@/type/sale'

/** The sale on screen gives goods back and issues an NF-e for it. */
export function isSaleReturnWithNfe(sale: Pick<SceneSaleState, 'operation' | 'returnNfeRequested'>): boolean {
  return sale.operation === OPERATION_SALE_RETURN && sale.returnNfeRequested === true
}
