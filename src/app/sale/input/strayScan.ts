/**
 * A barcode read while the sale asks something is a product and no answer: as a discount it would give the line away, its
 * Enter would cancel the sale. Only the statuses listed here take a scan, on the prompt line, a keypad or in a dialog.
 */

import type { AppState, AppThunk } from '@/core/store'
import { isVerantisEnabled } from '@/payment/club/verantis/isVerantisEnabled'
import { refuseScan } from '@/sale/item/enqueueScan'
import { takeBackTyped } from '@/sale/state/inputLine'
import * as is from '@/type/sale'

type TakesScan = (code: string, state: AppState) => boolean

/** An EAN-8; anything shorter may be a quick hand. */
const SHORTEST_BARCODE = 8

const anyCode: TakesScan = () => true
const cpfCnpj: TakesScan = code => code.length === 11 || code.length === 14

const TAKES_SCAN: { readonly [Status in is.SaleStatus]?: TakesScan } = {
  // Products, and lines by their product.
  [is.STATUS_WAITING_PRODUCT]: anyCode,
  [is.STATUS_SEARCHING_PRODUCT]: anyCode,
  [is.STATUS_WAITING_CONSULT_PRICE]: anyCode,
  [is.STATUS_SEARCHING_PRODUCT_CONSULTING]: anyCode,
  [is.STATUS_CANCELLING_PRODUCT]: anyCode,
  [is.STATUS_WAITING_PRODUCT_DISCOUNT_SELECTION]: anyCode,
  [is.STATUS_WAITING_PRODUCT_SURCHARGE_SELECTION]: anyCode,

  // People.
  [is.STATUS_WAITING_USER_SELLER]: anyCode,
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ]: cpfCnpj,
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ_PROMOTION]: (code, state) =>
    isVerantisEnabled(state.HelperSettings) || cpfCnpj(code, state),
  [is.STATUS_WAITING_FIDELITY_CPFCNPJ]: cpfCnpj,
  [is.STATUS_WAITING_COVENANT_CPFCNPJ]: cpfCnpj,
  [is.STATUS_WAITING_CASHBACK_CPFCNPJ]: cpfCnpj,
  [is.STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ]: cpfCnpj,
  [is.STATUS_WAITING_CUSTOMER_CPFCNPJ_BILL_PAYMENT]: cpfCnpj,
  [is.STATUS_SEARCHING_CUSTOMER]: cpfCnpj,

  // Vouchers and documents.
  [is.STATUS_WAITING_RETURNABLE_SEQUENTIAL]: anyCode,
  [is.STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT]: anyCode,
  [is.STATUS_SEARCHING_DOCUMENT_CANCELATION]: anyCode,
  [is.STATUS_SEARCHING_DOCUMENT_REPRINT]: anyCode,
  [is.STATUS_SEARCHING_DOCUMENT_KITCHEN]: anyCode,
  [is.STATUS_SEARCHING_DOCUMENT_RELOAD]: anyCode,
  [is.STATUS_SEARCHING_DOCUMENT_RETURN]: anyCode,
  [is.STATUS_SEARCHING_BUDGET]: anyCode,

  // Orders.
  [is.STATUS_WAITING_PRESALE_IDENTIFICATOR]: anyCode,
  [is.STATUS_LISTING_PRESALES]: anyCode,
  [is.STATUS_MANAGING_PRESALE]: anyCode,
  [is.STATUS_WAITING_SERVICE_ORDER_CODE]: anyCode,
}

/** Whether what a scanner typed may count as typed in the present status. */
export function isScanAnswer(state: AppState, code: string): boolean {
  const { saleStatus } = state.SceneSale
  return code.length < SHORTEST_BARCODE || Boolean(saleStatus && TAKES_SCAN[saleStatus]?.(code, state))
}

/** Takes the code's digits back and tells the operator that its product did not enter. */
export function refuseStrayScan(code: string): AppThunk {
  return dispatch => {
    dispatch(takeBackTyped())
    dispatch(refuseScan(code))
  }
}
