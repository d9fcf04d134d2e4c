import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { formatCpfCnpj } from '@/helper/Function/identifiers'
import { parseJson } from '@/helper/Function/json'
import { findItemProduct } from '@/helper/Function/product/localProducts'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { DocumentPaymentRecord, DocumentProductRecord, DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'
import { PRODUCT_TAX_FIELDS, type SaleProduct } from '@/type/SaleProduct'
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

function appendBudget({
  iddocument,
  customer_cpf_cnpj,
  promotion_applied_ids,
}: DocumentRecord): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (getState().SceneSale.budgetOringinId) {
      const interactiveError = 'Esta venda já efetiva um orçamento. Finalize-a antes de efetivar outro.'
      dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, interactiveError }))
      return
    }
    const lines = await db.documentproduct.where('iddocument').equals(iddocument).sortBy('sequential')
    const payments = await db.documentpayment.where('iddocument').equals(iddocument).sortBy('created')
    // What the customer has back pays nothing.
    const held = payments.filter(payment => payment.tef_reversal !== 'done')
    const billed = await Promise.all(lines.map(refreshFromCatalogue))

    const { productList, paymentList, promotionApplyedIds } = getState().SceneSale
    const bill = [...productList, ...billed.map(markPromotedUnits)]
    dispatch(
      updateSaleReducer({
        customerCpfCnpj: customer_cpf_cnpj ? formatCpfCnpj(customer_cpf_cnpj) : null,
        idDocumentReference: iddocument,
        budgetOringinId: iddocument,
        operation: OPERATION_SALE,
        productQuantity: 1,
        productList: bill,
        promotionApplyedIds: [...promotionApplyedIds, ...parseJson<string[]>(promotion_applied_ids, [])],
        paymentList: [...paymentList, ...held.map(restoreBilledPayment)],
        selectedProductListIndex: bill.length > 0 ? bill.length - 1 : null,
        saleStatus: STATUS_WAITING_PRODUCT,
      }),
    )
  }
}

const NO_VIP = { total_vip_discount: 0, vip_unit_discount: 0, vip_quantity: 0, id_vip_promotion: null }

/** What was quoted with a promotion gets no second one. A quoted VIP price stays, whoever is identified by now. */
function markPromotedUnits(line: SaleProduct): SaleProduct {
  return line.total_promotion > 0 ? { ...line, ...NO_VIP, promotion_applied: line.quantity } : line
}

/** Its change was handed over with the budget: it counts with what stayed in the drawer. */
function restoreBilledPayment(stored: DocumentPaymentRecord): SalePayment {
  return { ...restoreDocumentPayment(stored), received: stored.total_payment, change: 0 }
}

/** The law may have changed since the budget was given; and who buys alcohol is asked only now. */
async function refreshFromCatalogue(stored: DocumentProductRecord): Promise<SaleProduct> {
  const line = restoreDocumentLine(stored)
  const product = await findItemProduct(stored)
  if (!product) return line
  const taxes = PRODUCT_TAX_FIELDS.slice(0, TAX_FIELDS_TO_REFRESH).map(field => [field, product[field]])
  return { ...line, ...Object.fromEntries(taxes), alcoholic: product.alcoholic ?? null }
}

/** From the NCM to the COFINS rate. */
const TAX_FIELDS_TO_REFRESH = 13
