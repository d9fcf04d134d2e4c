import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { parseJson } from '@/helper/Function/json'
import { findItemProduct } from '@/helper/Function/product/localProducts'
import { askDocumentModel } from '@/payment/customer/askDocumentModel'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { describeGoods } from '@/sale/item/buildSaleProduct'
import { withDocumentCustomer } from '@/sale/state/saleCustomer'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { DocumentPaymentRecord, DocumentProductRecord, DocumentRecord, UserRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import { PRODUCT_TAX_FIELDS, type SaleProduct } from '@/type/SaleProduct'
import type { ReturnableProduct } from '@/type/SceneSale'
import { OPERATION_SALE, STATUS_SEARCHING_BUDGET, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { restoreDocumentLine } from './restoreDocumentLine'
import { restoreDocumentPayment } from './restoreDocumentPayment'
import { searchDocuments } from './searchDocuments'

/** Lists the newest budgets, for the operator to choose the one that becomes a sale. */
export function searchBudgetToBill(): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_SEARCHING_BUDGET,
        searchDocumentResult: [],
        searchDocumentSelectedIndex: null,
      }),
    )
    await dispatch(searchDocuments())
  }
}

/**
 * Turns a stored budget into the sale on screen: its lines, its payments, its customer. One sale bills one budget, once: it
 * is that budget that the sale closes.
 */
export function billBudget(budget: DocumentRecord): AppThunk<Promise<void>> {
  return runSaleCommand(appendBudget(budget), { joinAs: 'billBudget' })
}

function appendBudget(budget: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { iddocument, promotion_applied_ids } = budget
    if (getState().SceneSale.budgetOringinId) {
      const interactiveError = 'Esta venda já efetiva um orçamento. Finalize-a antes de efetivar outro.'
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, interactiveError }))
      return
    }
    const lines = await db.documentproduct.where('iddocument').equals(iddocument).sortBy('sequential')
    const payments = await db.documentpayment.where('iddocument').equals(iddocument).sortBy('created')
    // A payment that went back to the customer pays nothing.
    const held = payments.filter(payment => payment.tef_reversal !== 'done')
    const billed = await Promise.all(lines.map(refreshFromCatalogue))

    const seller = await findSeller(budget)
    const { SceneSale: sale } = getState()
    const userSeller = sale.userSeller ?? seller
    const { productList, paymentList, promotionApplyedIds, returnableProductList, saleNote } = sale
    // Quotations are seldom credited to anybody: the sale is.
    const credit = { iduserseller: userSeller?.iduser ?? null, userseller_name: userSeller?.name ?? null }
    const quoted = billed.map(markPromotedUnits)
    const bill = [...productList, ...quoted.map(line => (line.iduserseller ? line : { ...line, ...credit }))]
    dispatch(
      updateSaleReducer({
        ...withDocumentCustomer(sale, budget),
        ...(budget.note && !saleNote && { saleNote: budget.note }),
        userSeller,
        idDocumentReference: iddocument,
        budgetOringinId: iddocument,
        operation: OPERATION_SALE,
        productQuantity: 1,
        productList: bill,
        promotionApplyedIds: [...promotionApplyedIds, ...parseJson<string[]>(promotion_applied_ids, [])],
        // The budget is closed, and the sale tells the Portal which bottles paid.
        returnableProductList: [
          ...returnableProductList,
          ...parseJson<ReturnableProduct[]>(budget.returnable_data, []),
        ],
        paymentList: [...paymentList, ...held.map(restoreBilledPayment)],
        selectedProductListIndex: bill.length > 0 ? bill.length - 1 : null,
        saleStatus: STATUS_WAITING_PRODUCT,
      }),
    )
    await dispatch(askDocumentModel())
  }
}

/** The budget's seller has earned the commission, also when this terminal no longer knows him. */
async function findSeller({ iduserseller: iduser, userseller_name: name }: DocumentRecord): Promise<UserRecord | null> {
  return iduser ? ((await db.user.get(iduser)) ?? ({ iduser, name } as UserRecord)) : null
}

/** A line that was quoted with a promotion gets no second one. */
function markPromotedUnits(line: SaleProduct): SaleProduct {
  return line.total_promotion > 0 ? { ...line, promotion_applied: line.quantity } : line
}

/** A payment of the budget. Its change was handed over then: only what stayed in the drawer counts. */
function restoreBilledPayment(stored: DocumentPaymentRecord): SalePayment {
  return { ...restoreDocumentPayment(stored), received: stored.total_payment, change: 0 }
}

/**
 * The law may have changed since the budget was given; and who buys alcohol, what a promotion gives on it and which bottles
 * come back for it is asked only now.
 */
async function refreshFromCatalogue(stored: DocumentProductRecord): Promise<SaleProduct> {
  const line = restoreDocumentLine(stored)
  const product = await findItemProduct(stored)
  if (!product) return line
  const taxes = PRODUCT_TAX_FIELDS.slice(0, TAX_FIELDS_TO_REFRESH).map(field => [field, product[field]])
  return { ...line, ...Object.fromEntries(taxes), ...describeGoods(product) }
}

/** From the NCM to the COFINS rate. */
const TAX_FIELDS_TO_REFRESH = 13
