import type { AppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { uniqueValues } from '@/helper/Function/lists'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import * as status from '@/type/sale'

type Status = status.SaleStatus | null

/** Nothing has been entered yet. */
export function isSaleEmpty(sale: SceneSaleState): boolean {
  const isTyping = sale.interactiveIsActive && sale.interactiveHumanIn !== ''
  return (
    sale.saleStatus === sale.initialSaleStatus &&
    sale.productList.length === 0 &&
    sale.paymentList.length === 0 &&
    !sale.customerCpfCnpj &&
    !isTyping &&
    !sale.selectedPreSale &&
    sale.preSaleType !== status.PRESALETYPE_DELIVERY &&
    !sale.selectedPriceList
  )
}

const PAYMENT_STATUSES: ReadonlySet<Status> = new Set([
  status.STATUS_CANCELLING_PAYMENT,
  status.STATUS_SHOWING_PROMOTION_SUMARY,
  status.STATUS_VERIFYING_COVENANT_CPFCNPJ,
  status.STATUS_WAITING_COVENANT_CPFCNPJ,
  status.STATUS_WAITING_COVENANT_PIN,
  status.STATUS_WAITING_CASHBACK_CPFCNPJ,
  status.STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ,
  status.STATUS_WAITING_PAYMENT_NSU,
  status.STATUS_CONFIRMING_DOCUMENT_PRINT,
  status.STATUS_CONFIRMING_WITHDRAWVIA_PRINT,
  status.STATUS_CONFIRMING_EXCHANGECOUPON_PRINT,
  status.STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT,
  status.STATUS_CHOOSING_EXCHANGE_VOUCHER_REMAINDER,
  status.STATUS_WAITING_PAYMENT_INSTALLMENTS,
  status.STATUS_WAITING_PAYMENT_METHOD,
  status.STATUS_WAITING_PAYMENT_PROCESSING,
  status.STATUS_WAITING_PAYMENT_VALUE,
  status.STATUS_WAITING_PAYMENT_CHANGE,
  status.STATUS_WAITING_QRCODE_PAYMENT,
  status.STATUS_WAITING_RETURNABLE_SEQUENTIAL,
  status.STATUS_WAITING_SALE_DISCOUNT,
  status.STATUS_CONFIRMING_REUSE_CUSTOMER_CPFCNPJ,
])

const PAYMENT_CUSTOMER_STATUSES: readonly Status[] = [
  status.STATUS_WAITING_COVENANT_CPFCNPJ,
  status.STATUS_WAITING_CASHBACK_CPFCNPJ,
  status.STATUS_WAITING_PAYMENT_CUSTOMER_CPFCNPJ,
  status.STATUS_WAITING_PAYMENT_METHOD,
]

/** The sale is in its payment phase. Some steps belong to it only when they were taken from there. */
export function isPaymentStatus(saleStatus: Status, lastStatus: Status = null): boolean {
  switch (saleStatus) {
    case status.STATUS_SEARCHING_CUSTOMER:
      return PAYMENT_CUSTOMER_STATUSES.includes(lastStatus)
    case status.STATUS_WAITING_CUSTOMER_CPFCNPJ:
    case status.STATUS_WAITING_SCREEN_PRINTER:
      return lastStatus === status.STATUS_WAITING_PAYMENT_METHOD
    case status.STATUS_WAITING_CUSTOMER_EMAIL:
      return lastStatus === status.STATUS_CONFIRMING_DOCUMENT_PRINT
    case status.STATUS_WAITING_SALE_SURCHARGE:
      return lastStatus !== status.STATUS_WAITING_PRODUCT
    default:
      return PAYMENT_STATUSES.has(saleStatus)
  }
}

export function isPresaleManagementStatus(saleStatus: Status): boolean {
  return saleStatus === status.STATUS_MANAGING_PRESALE || saleStatus === status.STATUS_CONFIRMING_PRESALE_DELETION
}

/** What a new sale starts as. A return never carries over. */
export function getStartOperation(
  budget: Pick<HelperSettings['budget'], 'active' | 'keepOnlyBudgetWorking' | 'startOperation'>,
  operation: status.SaleOperation,
): status.SaleOperation {
  if (!budget.active) return status.OPERATION_SALE
  if (budget.keepOnlyBudgetWorking) return status.OPERATION_BUDGET
  if (budget.startOperation === 'sale') return status.OPERATION_SALE
  const startsAsBudget = budget.startOperation === 'budget' || operation === status.OPERATION_BUDGET
  return startsAsBudget ? status.OPERATION_BUDGET : status.OPERATION_SALE
}

/** Sales are paid, quotations only where the shop takes money for them, and goods that come back never. */
export function isPaidOperation(
  { budget }: Pick<HelperSettings, 'budget'>,
  { operation }: Pick<SceneSaleState, 'operation'>,
): boolean {
  return operation === status.OPERATION_SALE || (operation === status.OPERATION_BUDGET && budget.enablePayment)
}

/** A promotion club asks for the customer before the payment. */
export function isPromotionClubActive(settings: HelperSettings): boolean {
  const { verantis, fiscal, crescevendas, scanntech } = settings
  return Boolean(
    (verantis?.active && fiscal.active) || crescevendas?.active || (scanntech.active && scanntech.askCustomerCpfCnpj),
  )
}

export function hasAlcoholicProduct(state: Pick<AppState, 'SceneSale'>): boolean {
  return state.SceneSale.productList.some(line => !line.cancelled && line.alcoholic)
}

/** Some line is made in a kitchen or another production place, of its own or of its category. */
export async function hasProductionPlaceItems(productList: readonly SaleProduct[]): Promise<boolean> {
  const lines = productList.filter(line => !line.cancelled)
  if (lines.some(line => line.idproductionplace)) return true
  const categoryIds = uniqueValues(lines.flatMap(line => line.idcategory ?? []))
  const categories = await db.category.bulkGet(categoryIds)
  return categories.some(category => category?.idproductionplace)
}
