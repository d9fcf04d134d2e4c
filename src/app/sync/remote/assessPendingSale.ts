import { getTefPending } from '@/tef/tefPending'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { buildSaleIdentity, type SaleIdentity } from './buildSaleIdentity'

export type SaleAssessment =
  | { status: 'nothing_to_clear' }
  | { status: 'refused'; reason: 'ambiguous_state' | 'tef_pending' | 'payment_in_progress' }
  | ({ status: 'pending'; saleIdentity: SaleIdentity; itemCount: number } & Pick<
      SaleIdentity,
      'saleStartedAt' | 'paymentCount' | 'totalFinal' | 'saleStatus'
    >)

const PAYING_STATUSES: readonly SceneSaleState['saleStatus'][] = [
  is.STATUS_CANCELLING_PAYMENT,
  is.STATUS_MANAGING_TEF,
  is.STATUS_WAITING_PAYMENT_CHANGE,
  is.STATUS_WAITING_PAYMENT_INSTALLMENTS,
  is.STATUS_WAITING_PAYMENT_NSU,
  is.STATUS_WAITING_PAYMENT_PROCESSING,
  is.STATUS_WAITING_PAYMENT_VALUE,
  is.STATUS_WAITING_QRCODE_PAYMENT,
]

/** Whether the back office may throw this sale away: never while money may be on its way. */
export function assessPendingSale(sale: SceneSaleState): SaleAssessment {
  const itemCount = sale.productList.length
  const hasBegun = sale.saleInitialized || sale.saleStartedAt || sale.customerCpfCnpj
  if (!hasBegun && itemCount === 0 && sale.paymentList.length === 0) return { status: 'nothing_to_clear' }
  if (!sale.saleKey && !sale.saleStartedAt) return { status: 'refused', reason: 'ambiguous_state' }
  if (getTefPending()) return { status: 'refused', reason: 'tef_pending' }
  if (isBeingPaid(sale)) return { status: 'refused', reason: 'payment_in_progress' }

  const saleIdentity = buildSaleIdentity(sale)
  const { saleStartedAt, paymentCount, totalFinal, saleStatus } = saleIdentity
  return { status: 'pending', saleIdentity, saleStartedAt, itemCount, paymentCount, totalFinal, saleStatus }
}

function isBeingPaid(sale: SceneSaleState): boolean {
  const hasPixCode = Boolean(sale.paymentQrCodeId || sale.paymentQrCodeAddress || sale.paymentQrCodeContent)
  return sale.loading || sale.paymentList.length > 0 || hasPixCode || PAYING_STATUSES.includes(sale.saleStatus)
}
