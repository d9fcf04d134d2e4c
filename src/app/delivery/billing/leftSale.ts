/** A billing works on the terminal's one sale, which may still hold what the operator left there. */

import type { AppState } from '@/core/store'
import { isMarketplaceSale } from '@/payment/pricing/isMarketplaceSale'
import { readSavedSale } from '@/sale/state/savedSale'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'

/** After a start the sale is only on the disk, until the sale scene is opened. */
function getLeftSale(shown: SceneSaleState): SceneSaleState {
  if (shown.saleInitialized) return shown
  return { ...shown, ...readSavedSale() }
}

/**
 * Whether a billing would throw away a customer's lines or money. Another order's sale can be built again, and so can its
 * payment by the marketplace's method; whatever else was entered or paid can't.
 */
export function isSaleInProgress({ SceneSale, HelperSettings: { ifood, food99 } }: AppState): boolean {
  const sale = getLeftSale(SceneSale)
  if (!isMarketplaceSale(sale)) return sale.productList.length > 0 || sale.paymentList.length > 0
  const { paymentMethodReference } = sale.ifoodOrder ? ifood : food99
  const isTaken = ({ tefmodel, idpaymentmethod }: SalePayment) =>
    Boolean(tefmodel) || idpaymentmethod !== String(paymentMethodReference)
  const isEntered = ({ entry_method, cancelled }: SaleProduct) => entry_method !== 'imported' && !cancelled
  return !sale.idDocument && (sale.paymentList.some(isTaken) || sale.productList.some(isEntered))
}
