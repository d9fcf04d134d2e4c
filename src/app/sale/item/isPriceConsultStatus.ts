import { type SaleStatus, STATUS_SEARCHING_PRODUCT_CONSULTING, STATUS_WAITING_CONSULT_PRICE } from '@/type/sale'

export function isPriceConsultStatus(status: SaleStatus | null): boolean {
  return status === STATUS_WAITING_CONSULT_PRICE || status === STATUS_SEARCHING_PRODUCT_CONSULTING
}
