import { showFastMessage } from '@/core/notice/showFastMessage'
import { classifyRequestError } from '@/fiscal/rules/classifyRequestError'
import { getProductStock } from '@/helper/Function/lookup/portalLookups'
import { parseNumber } from '@/helper/Function/numbers'
import { oncePer } from '@/helper/Function/oncePer'

export const STOCK_STATUS_OK = 'ok'
export const STOCK_STATUS_INSUFFICIENT = 'insufficient'
/** The Portal did not tell: the sale goes on. */
export const STOCK_STATUS_UNVERIFIED = 'unverified'

export type StockCheck =
  | { status: typeof STOCK_STATUS_OK | typeof STOCK_STATUS_INSUFFICIENT; stock: number }
  | { status: typeof STOCK_STATUS_UNVERIFIED; stock?: undefined }

const STOCK_TIMEOUT_MS = 5000
const WARNING_INTERVAL_MS = 60_000

/** Asks the Portal whether the store has enough of a product. */
export async function checkProductStock(idproduct: string, requiredQuantity: number): Promise<StockCheck> {
  if (navigator.onLine === false) return { status: STOCK_STATUS_UNVERIFIED }
  let stock: number | null
  try {
    stock = parseNumber(await getProductStock(idproduct, { timeout: STOCK_TIMEOUT_MS, redundance: false }))
  } catch (error) {
    const kind = classifyRequestError(error)
    if (kind === 'network_error' || kind === 'terminal_timeout') return { status: STOCK_STATUS_UNVERIFIED }
    throw error
  }
  if (stock === null) return { status: STOCK_STATUS_UNVERIFIED }
  return { status: stock < requiredQuantity ? STOCK_STATUS_INSUFFICIENT : STOCK_STATUS_OK, stock }
}

const isWarningDue = oncePer(WARNING_INTERVAL_MS)

/** Once a minute is enough: every scan of an offline shop would say the same. */
export function warnStockUnverified(): void {
  if (isWarningDue()) showFastMessage('Sem internet: estoque não conferido.', 'warning', 4000)
}
