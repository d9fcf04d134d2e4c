import type { AppState } from '@/core/store'
import { db } from '@/helper/Database/database'
import { uniqueValues } from '@/helper/Function/lists'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SalePayment } from '@/type/SalePayment'
import type { SaleProduct } from '@/type/SaleProduct'
import type { SceneSaleState } from '@/type/SceneSale'
import * as is from '@/type/sale'
import { getStatusTraits } from '@/type/statuses'

type Status = is.SaleStatus | null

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
    sale.preSaleType !== is.PRESALETYPE_DELIVERY &&
    !sale.selectedPriceList
  )
}

/** Also where nothing but a club's member was entered: whoever comes next must not buy at his prices. */
export function canCancelOpenSale(sale: SceneSaleState): boolean {
  return !isSaleEmpty(sale) || Boolean(sale.fidelityCpfCnpj || sale.vipCpfCnpj)
}

/** In a shop that sells on comandas only, nothing was sold at the products: the way back is the comanda's question. */
export function lacksPreSale({ presale }: Pick<HelperSettings, 'presale'>, sale: SceneSaleState): boolean {
  return presale.keepOnlyPreSaleWorking && !sale.saleStartedAt && !sale.selectedPreSale
}

/** The sale is in its payment phase. Some steps belong to it only when they were taken from there. */
export function isPaymentStatus(saleStatus: Status, lastStatus: Status = null): boolean {
  const { phase } = getStatusTraits(saleStatus)
  return (phase === 'as before' ? getStatusTraits(lastStatus).phase : phase) === 'payment'
}

export function isPresaleManagementStatus(saleStatus: Status): boolean {
  return saleStatus === is.STATUS_MANAGING_PRESALE || saleStatus === is.STATUS_CONFIRMING_PRESALE_DELETION
}

/** What a new sale starts as. A return never carries over. */
export function getStartOperation(budget: HelperSettings['budget'], operation: is.SaleOperation): is.SaleOperation {
  if (!budget.active) return is.OPERATION_SALE
  if (budget.keepOnlyBudgetWorking) return is.OPERATION_BUDGET
  if (budget.startOperation === 'sale') return is.OPERATION_SALE
  const startsAsBudget = budget.startOperation === 'budget' || operation === is.OPERATION_BUDGET
  return startsAsBudget ? is.OPERATION_BUDGET : is.OPERATION_SALE
}

/**
 * Finished as a budget, unpaid, a sale that is open at the Portal would take the guest's bill off it, and a marketplace's
 * order would count as billed.
 */
export function mayBecomeBudget({ operation, selectedPreSale, ifoodOrder, food99Order }: SceneSaleState): boolean {
  return operation !== is.OPERATION_SALE || !(selectedPreSale || ifoodOrder || food99Order)
}

/** Sales are paid, quotations only where the shop takes money for them, and goods that come back never. */
export function isPaidOperation(
  { budget }: Pick<HelperSettings, 'budget'>,
  { operation }: Pick<SceneSaleState, 'operation'>,
): boolean {
  return operation === is.OPERATION_SALE || (operation === is.OPERATION_BUDGET && budget.enablePayment)
}

/**
 * Paid in full when it was ordered. Whatever is added to it makes it a bill like others. One that was paid in part is no such
 * order: its goods may cost no more than that before its fee is added, or once a dish was sent back.
 */
export function isPaidPreSale({ totalRemaining, paymentList }: SceneSaleState): boolean {
  const isOfPaidOrder = ({ from_presale, of_open_bill }: SalePayment) => from_presale && !of_open_bill
  return totalRemaining === 0 && paymentList.length > 0 && paymentList.every(isOfPaidOrder)
}

/** A budget that is being billed stays when this sale is given up, and so does a presale, with what their customers had paid. */
export function wasPaidBefore(
  { budgetOringinId }: Pick<SceneSaleState, 'budgetOringinId'>,
  { iddocument, from_presale }: SalePayment,
): boolean {
  return Boolean(from_presale) || (Boolean(iddocument) && iddocument === budgetOringinId)
}

/** The store lets single products cost more. */
export const hasProductSurcharge = ({ general, scanntech }: Pick<HelperSettings, 'general' | 'scanntech'>) =>
  general.enableProductSurcharge && !scanntech.active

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
