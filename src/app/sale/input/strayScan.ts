/**
 * A barcode read while the sale asks something is a product and no answer: as a discount it would give the line away, its
 * Enter would cancel the sale. Only a status with the trait `scan` takes one, on the prompt line, a keypad or in a dialog.
 */

import type { AppState } from '@/core/store'
import { isVerantisEnabled } from '@/payment/club/verantis/isVerantisEnabled'
import { STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION } from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'

/** An EAN-8; anything shorter may be a quick hand. */
const SHORTEST_BARCODE = 8

/** Whether what a scanner typed may count as typed in the present status. */
export function isScanAnswer(state: AppState, code: string): boolean {
  if (code.length < SHORTEST_BARCODE) return true
  const { saleStatus } = state.SceneSale
  const { scan } = getStatusTraits(saleStatus)
  // The club's voucher is scanned where its customer's CPF or CNPJ is asked for.
  const isVoucherTaken =
    saleStatus === STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION && isVerantisEnabled(state.HelperSettings)
  return scan === 'any' || isVoucherTaken || (scan === 'cpfcnpj' && (code.length === 11 || code.length === 14))
}
