/** The list of open customer orders, and the ways from it and back to it. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import { askPermission } from '@/core/permission/askPermission'
import { dialogShow } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { type CustomerOrderReceipt, printCustomerOrderReceipt } from '@/device/printout/printCustomerOrderReceipt'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { escapeHtml } from '@/helper/Function/text'
import { fetchCustomerOrder, listCustomerOrders } from '@/order/portal/customerOrderCalls'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import { describePortalFailure } from '@/sync/client/describePortalFailure'
import type { CustomerOrder } from '@/type/orders'
import { STATUS_MANAGING_CUSTOMER_ORDER } from '@/type/sale'

/**
 * The selection and the pending receipt are cleared together with the view, so an order left
 * behind is neither acted on nor printed later.
 */
const ON_LIST = { customerOrderView: 'list', customerOrderSelected: null, customerOrderPendingReceipt: null } as const

/** The failure's words, and below them what follows from it, as markup. */
export function showOrderFailure(error: unknown, consequence = '', title = 'Atenção'): AppThunk {
  return dialogShow({ title, text: escapeHtml(describePortalFailure(error)) + (consequence && `<br>${consequence}`) })
}

/** Nobody waits for the printer, and what was booked stands whatever becomes of its paper. */
export function printOrderReceipt(receipt: CustomerOrderReceipt): AppThunk {
  // The printing promise is not returned: the caller goes on at once, and a failure ends here as a
  // report and a notice.
  return dispatch => {
    dispatch(printCustomerOrderReceipt(receipt)).catch(error => {
      reportCaughtError('medium', 'terminal-printer', getErrorMessage(error), error)
      showFastMessage('Não foi possível imprimir o comprovante da encomenda. Verifique a impressora.', 'danger')
    })
  }
}

/**
 * The list is emptied and the selection put on the first row before the Portal is asked, so rows
 * from an earlier visit do not show meanwhile.
 */
export function openCustomerOrders(): AppThunk<Promise<void>> {
  return dispatch => {
    const empty = { customerOrderList: [], customerOrderSelectedIndex: 0 }
    dispatch(updateSaleReducer({ saleStatus: STATUS_MANAGING_CUSTOMER_ORDER, ...empty }))
    return dispatch(backToCustomerOrders())
  }
}

/** To the list as it was read last. */
export function leaveOrderView(): AppThunk<Promise<void>> {
  return updateSaleReducer(ON_LIST)
}

/**
 * The view changes first, over the rows already in the state; the returned promise covers the new
 * reading.
 */
export function backToCustomerOrders(): AppThunk<Promise<void>> {
  return dispatch => {
    dispatch(leaveOrderView())
    return dispatch(searchCustomerOrders())
  }
}

/**
 * Both the answer and a failure are dropped when the sale has changed during the request, so a
 * late reply cannot disturb the next one.
 */
export function searchCustomerOrders(text = ''): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isSameSale = watchSale(getState)
    try {
      const customerOrderList = await dispatch(underVeil('Carregando encomendas...', () => listCustomerOrders(text)))
      if (!isSameSale()) return
      dispatch(updateSaleReducer({ customerOrderList }))
      // The new list may be shorter: with 3 rows, a selection at index 6 moves to 2.
      dispatch(selectCustomerOrder(getState().SceneSale.customerOrderSelectedIndex))
    } catch (error) {
      if (isSameSale()) dispatch(showOrderFailure(error))
    }
  }
}

/** Beyond the ends of the list the selection stays at the last row there. */
export function selectCustomerOrder(index: number): AppThunk {
  return (dispatch, getState) => {
    const last = getState().SceneSale.customerOrderList.length - 1
    // For an empty list last is -1, and the outer Math.max still gives 0 rather than a negative
    // index.
    dispatch(updateSaleReducer({ customerOrderSelectedIndex: Math.max(0, Math.min(index, last)) }))
  }
}

export function newCustomerOrder(): AppThunk<Promise<void>> {
  // The spread comes first so that its 'list' view is overridden by 'new'.
  return updateSaleReducer({ ...ON_LIST, customerOrderView: 'new' })
}

const askForSelection = () => showFastMessage('Selecione uma encomenda.', 'warning')

/**
 * Choosing a listed order clears the pending receipt, so leaving the deposit view later prints
 * nothing; only an order just created carries one.
 */
export function startCustomerOrderDeposit(order: CustomerOrder | undefined): AppThunk {
  return dispatch => {
    if (!order) return askForSelection()
    dispatch(updateSaleReducer({ ...ON_LIST, customerOrderView: 'deposit', customerOrderSelected: order }))
  }
}

export function startCustomerOrderCancel(order: CustomerOrder | undefined): AppThunk {
  return dispatch => {
    if (!order) return askForSelection()
    // The view is built here but dispatched only from the permission callback, so until that runs
    // the list stays as it is.
    const showView = updateSaleReducer({ customerOrderView: 'cancel', customerOrderSelected: order })
    dispatch(askPermission('can_delete_presale', () => dispatch(showView)))
  }
}

export function reprintCustomerOrder(listed: CustomerOrder | undefined): AppThunk<Promise<void>> {
  return async dispatch => {
    if (!listed) return askForSelection()
    try {
      // The order is fetched again instead of printing the listed row, whose balance may have
      // changed since the list was read.
      const fetchOrder = () => fetchCustomerOrder(listed.idcustomerorder)
      const order = await dispatch(underVeil('Consultando a encomenda...', fetchOrder))
      dispatch(printOrderReceipt({ order, kind: 'open' }))
    } catch (error) {
      dispatch(showOrderFailure(error))
    }
  }
}

/** Goes back to the list, and from there to a new sale. An order just opened and left without a deposit is printed now. */
export function closeCustomerOrderView(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // The receipt is taken out before leaveOrderView sets it to null; read afterwards, it would
    // never be printed.
    const { customerOrderView, customerOrderPendingReceipt: order } = getState().SceneSale
    if (customerOrderView === 'list') return dispatch(resetSaleState())
    dispatch(leaveOrderView())
    if (order) dispatch(printOrderReceipt({ order, kind: 'open' }))
  }
}
