/** What the keys and buttons of several statuses do in the same way. */

import { askPermission } from '@/core/permission/askPermission'
import type { AppThunk } from '@/core/store'
import { openCashDrawer } from '@/device/print/openCashDrawer'
import { registerSuspiciousAction } from '@/helper/Function/audit/registerSuspiciousAction'
import { isDeliveryFeeMode } from '@/order/rules/orderSettings'
import { searchBudgetToBill } from '@/sale/engine/document/billBudget'
import { recoverCancelledSale } from '@/sale/engine/document/reloadSale'
import { searchDocuments } from '@/sale/engine/document/searchDocuments'
import type { KeyPress, KeyRule } from '@/sale/input/keyPress'
import { mayBecomeBudget } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  OPERATION_BUDGET,
  OPERATION_SALE,
  OPERATION_SALE_RETURN,
  PRESALETYPE_DELIVERY,
  type PreSaleType,
  SALEMODEL_TRADITIONAL,
  type SaleStatus,
  STATUS_MANAGING_PRESALE,
  STATUS_SEARCHING_DOCUMENT_KITCHEN,
  STATUS_SEARCHING_DOCUMENT_RELOAD,
  STATUS_SEARCHING_DOCUMENT_REPRINT,
  STATUS_WAITING_CUSTOMER_CPFCNPJ,
  STATUS_WAITING_SALE_SURCHARGE,
} from '@/type/sale'

/** Answers are typed on the prompt line; the other models have dialogs for them. */
export const isTraditional = ({ settings }: KeyPress) => settings.general.saleModel === SALEMODEL_TRADITIONAL

/** Between a sale and a quotation; goods that come back stay what they are, and so does what is paid in part. */
export function switchOperation({ sale, settings }: KeyPress): AppThunk<Promise<void>> | undefined {
  const isPaidSale = sale.operation === OPERATION_SALE && sale.paymentList.length > 0
  if (isPaidSale && !settings.budget.enablePayment) return undefined
  if (sale.operation === OPERATION_SALE_RETURN || !mayBecomeBudget(sale)) return undefined
  return updateSaleReducer({ operation: sale.operation === OPERATION_BUDGET ? OPERATION_SALE : OPERATION_BUDGET })
}

/** For an order that the kitchen did not get, or lost. */
export const SEND_TO_PRODUCTION_RULE: KeyRule = {
  key: 'SEND_TO_PRODUCTION',
  when: ({ sale }) => sale.productList.length === 0,
  act: () => askToReprintDocument(STATUS_SEARCHING_DOCUMENT_KITCHEN),
}

/** A budget's lines join those of the sale, but never an order of its own kind. */
export const BILL_BUDGET_RULE: KeyRule = {
  key: 'BILL_BUDGET',
  when: ({ sale, settings }) =>
    settings.budget.active && sale.preSaleType !== PRESALETYPE_DELIVERY && sale.serviceOrder === null,
  act: searchBudgetToBill,
}

/** The key only opens the question: it names no step to go on to. */
export function informCpfCnpj(): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: STATUS_WAITING_CUSTOMER_CPFCNPJ })
}

export function askSaleSurcharge({ settings, sale }: KeyPress): AppThunk<Promise<void>> {
  const deliveryFeeMode = isDeliveryFeeMode(settings, sale.preSaleType)
  return updateSaleReducer({
    saleStatus: STATUS_WAITING_SALE_SURCHARGE,
    deliveryFeeMode,
    // A fee is seldom a percentage, whatever the last discount was.
    ...(deliveryFeeMode && { typeOfValueEntered: 'value' }),
  })
}

export function askCashDrawer(): AppThunk {
  return dispatch => {
    dispatch(
      askPermission('can_open_cash_drawer', user => {
        registerSuspiciousAction('open-cash-drawer', { iduserpermission: user.iduser })
        dispatch(openCashDrawer(true))
      }),
    )
  }
}

export function managePreSales(preSaleType: PreSaleType): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: STATUS_MANAGING_PRESALE, preSaleType })
}

/** Asks who may reprint, then shows the stored sales. */
export function askToReprintDocument(saleStatus: SaleStatus = STATUS_SEARCHING_DOCUMENT_REPRINT): AppThunk {
  return dispatch => {
    dispatch(
      askPermission('can_reprint_document', user => {
        dispatch(updateSaleReducer({ saleStatus, documentReprintPermissionUser: user }))
        dispatch(searchDocuments())
      }),
    )
  }
}

export function searchDocumentToReload(): AppThunk {
  return dispatch => {
    dispatch(
      askPermission('can_reprint_document', () => {
        dispatch(updateSaleReducer({ saleStatus: STATUS_SEARCHING_DOCUMENT_RELOAD }))
        dispatch(searchDocuments())
      }),
    )
  }
}

export function askToRecoverCancelledSale(): AppThunk {
  return dispatch => dispatch(askPermission('can_cancel_finished_document', () => dispatch(recoverCancelledSale())))
}
