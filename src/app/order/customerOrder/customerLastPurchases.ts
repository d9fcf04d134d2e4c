/** What the identified customer bought before, and the way back from it. */

import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { underVeil } from '@/core/veil/underVeil'
import { fetchCustomerPurchases } from '@/order/portal/fetchCustomerPurchases'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { STATUS_VIEWING_CUSTOMER_PURCHASES, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { showOrderFailure } from './customerOrderViews'

/**
 * The purchases are read before the sale is touched, so an unidentified customer, an empty answer
 * or a failure leaves the status as it was. Only a list with at least one purchase opens the view,
 * with its first row selected.
 */
export function loadCustomerLastPurchases(): AppThunk<Promise<void>> {
  const load: AppThunk<Promise<void>> = async (dispatch, getState) => {
    const idcustomer = getState().SceneSale.selectedCustomer?.idcustomer
    if (!idcustomer) return showFastMessage('Cliente não identificado para consultar as últimas compras.', 'warning')
    try {
      const fetchPurchases = () => fetchCustomerPurchases(idcustomer)
      const customerLastPurchases = await dispatch(underVeil('Carregando últimas compras...', fetchPurchases))
      if (customerLastPurchases.length === 0) {
        return showFastMessage('Este cliente ainda não possui compras registradas nesta loja.', 'info')
      }
      const saleStatus = STATUS_VIEWING_CUSTOMER_PURCHASES
      dispatch(updateSaleReducer({ customerLastPurchases, customerLastPurchasesSelectedIndex: 0, saleStatus }))
    } catch (error) {
      // The empty consequence leaves just the failure's own words in the dialog, under a title
      // that tells what was being loaded.
      dispatch(showOrderFailure(error, '', 'Falha ao carregar últimas compras'))
    }
  }
  return runSaleCommand(load, { joinAs: 'loadCustomerLastPurchases' })
}

/**
 * Only the status is set here; the purchases and the selected index are not reset, and the next
 * successful load overwrites both.
 */
export function closeCustomerLastPurchases(): AppThunk<Promise<void>> {
  return updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT })
}

/** Selects a purchase; beyond the ends of the list it stays at the last one there. */
export function selectCustomerLastPurchase(index: number): AppThunk<void> {
  return (dispatch, getState) => {
    const { length } = getState().SceneSale.customerLastPurchases
    if (length === 0) return
    // With 5 purchases, index 7 becomes 4 and index -1 becomes 0.
    dispatch(updateSaleReducer({ customerLastPurchasesSelectedIndex: Math.max(0, Math.min(index, length - 1)) }))
  }
}
