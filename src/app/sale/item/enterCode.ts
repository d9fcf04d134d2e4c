/**
 * Every scanned or typed code goes one road into the sale. Its stations:
 *
 * - `saleGate`: its keys wait there while a command works on the sale
 * - `enterCode`: a scanner's double reading and an impossible quantity end here
 * - `enqueueScan`: it waits in `scanQueue` until the codes before it are in and the sale can take it
 * - `searchProductByCode`: which product, and how much of it, the code means
 * - `selectProduct`: whether it may be sold here, and at what price; a touched product joins here
 * - `confirmProduct`: asks for what is still missing, such as a weight
 * - `addProduct`: the last checks, and the line
 */

import type { AppThunk } from '@/core/store'
import { isAndroid } from '@/helper/Function/platform'
import { isValidItemQuantity } from '@/payment/pricing/itemLimits'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { SALEMODEL_SELFCHECKOUT, STATUS_SEARCHING_PRODUCT, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { enqueueScan } from './enqueueScan'
import { isRepeatedScan, type ScanOptions } from './scanQueue'

const SCAN_DUPLICATE_WINDOW_MS = 500
/** A built-in scanner reads as long as the code is in sight, and a guest holds it there longer than a cashier. */
const SLOW_SCAN_DUPLICATE_WINDOW_MS = 1500

interface CodeOptions extends ScanOptions {
  /** When its Enter was pressed, by the wall clock; it may have waited at the gate since. */
  readAt?: number
}

/** Takes a code from the prompt line or a field of any sale model. */
export function enterCode(code: string, { readAt, ...options }: CodeOptions = {}): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (getState().SceneSale.saleStatus === STATUS_SEARCHING_PRODUCT) {
      const noResults = { searchProductResult: [], searchProductSelectedIndex: null }
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, ...noResults }))
    }
    if (options.quantity !== undefined && !isValidItemQuantity(options.quantity)) {
      dispatch(updateSaleReducer({ interactiveError: 'Quantidade inválida para o produto' }))
      return
    }
    const isSlow = isAndroid() || getState().HelperSettings.general.saleModel === SALEMODEL_SELFCHECKOUT
    const doubleReadMs = isSlow ? SLOW_SCAN_DUPLICATE_WINDOW_MS : SCAN_DUPLICATE_WINDOW_MS
    if (options.entrySource === 'scanner' && isRepeatedScan(code, doubleReadMs, readAt)) return
    await dispatch(enqueueScan(code, options))
  }
}
