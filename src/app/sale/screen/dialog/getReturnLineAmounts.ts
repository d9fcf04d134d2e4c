import { netLineTotals } from '@/payment/finalize/buildDocumentLines'
import { restoreReturnLine } from '@/sale/engine/document/restoreReturnLine'
import type { ReturnProduct } from '@/type/SceneSale'

/** What one unit was given off, and what the customer gets back for the line. */
export function getReturnLineAmounts(line: ReturnProduct): { unitDiscount: number; total: number } {
  return {
    unitDiscount: (line.unit_discount ?? 0) + (line.unit_promotion ?? 0),
    total: netLineTotals(restoreReturnLine(line)).total,
  }
}
