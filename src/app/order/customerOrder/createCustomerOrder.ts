/*
 * Turns the typed text of a new customer order into the fields the Portal takes, and opens the
 * order there. The form is read before the veil and the request, so a missing name or a bad
 * quantity ends in the failure dialog with nothing sent. After success the sale state moves on to
 * the deposit view and the list of orders is read again.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { escapeHtml } from '@/helper/Function/text'
import { postCustomerOrder } from '@/order/portal/customerOrderCalls'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { watchSale } from '@/sale/state/watchSale'
import type { CustomerOrderProduct } from '@/type/orders'
import { searchCustomerOrders, showOrderFailure } from './customerOrderViews'

export type ProductRow = Record<keyof CustomerOrderProduct, string>

/** A new order as it was typed. */
export interface CustomerOrderForm {
  customername: string
  customerphone: string
  customercpfcnpj: string
  forecastdate: string
  forecasttime: string
  note: string
  products: ProductRow[]
}

const NOTICE_MS = 6000

/** Opens the order at the Portal and goes on to its deposit. */
export function createCustomerOrder(form: CustomerOrderForm): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const isSameSale = watchSale(getState)
    try {
      const fields = readForm(form)
      const order = await dispatch(underVeil('Abrindo a encomenda...', () => postCustomerOrder(fields)))
      const next = 'Escolha a forma do sinal ou volte (Esc) para deixar para depois.'
      showFastMessage(`Encomenda nº ${escapeHtml(order.code)} aberta. ${next}`, 'success', NOTICE_MS)
      // The order exists at the Portal by now, so its notice is shown in any case; the view moves
      // on only if the sale is still the one that asked.
      if (!isSameSale()) return
      // The same order is kept as a pending receipt, which closeCustomerOrderView prints if the
      // operator leaves without a deposit.
      const opened = { customerOrderSelected: order, customerOrderPendingReceipt: order }
      dispatch(updateSaleReducer({ customerOrderView: 'deposit', ...opened }))
      await dispatch(searchCustomerOrders())
    } catch (error) {
      dispatch(showOrderFailure(error))
    }
  }
}

function readForm(form: CustomerOrderForm) {
  const customername = form.customername.trim()
  if (!customername) throw new Error('Informe o nome do cliente.')
  // Rows with a blank product name are dropped unread, so a quantity typed beside one raises no
  // error.
  const products = form.products.filter(row => row.productname.trim()).map(readProductRow)
  if (products.length === 0) throw new Error('Informe ao menos um produto da encomenda.')
  return {
    customername,
    customerphone: form.customerphone.trim(),
    customercpfcnpj: form.customercpfcnpj.trim(),
    forecastdate: form.forecastdate,
    forecasttime: form.forecastdate && form.forecasttime,
    note: form.note.trim(),
    products,
  }
}

function readProductRow(row: ProductRow): CustomerOrderProduct {
  const productname = row.productname.trim()
  const quantity = parsePositiveNumber(row.quantity.trim())
  // A blank quantity passes; typed text that parses to null stops the whole order.
  if (row.quantity.trim() && quantity === null) throw new Error(`A quantidade do produto "${productname}" é inválida.`)
  return { productname, quantity, saleunit: row.saleunit.trim() || null }
}
