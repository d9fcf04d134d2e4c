/** Steps beside the sale that lead back to it, or out of it. */

import {
  closeCashierHistory,
  deleteCashierHistoryMovement,
  openCashierHistory,
  reprintCashierHistoryMovement,
} from '@/cashier/movement/cashierHistory'
import { closeCashierMovement } from '@/cashier/movement/openCashierMovement'
import { navigateTo } from '@/core/history'
import { closeCustomerLastPurchases, selectCustomerLastPurchase } from '@/order/customerOrder/customerLastPurchases'
import { closeCustomerOrderView } from '@/order/customerOrder/customerOrderViews'
import { repeatCustomerPurchase } from '@/order/customerOrder/repeatCustomerPurchase'
import {
  changeCustomerStatementPeriod,
  closeCustomerBillPayment,
  closeCustomerStatement,
  loadCustomerStatement,
  printCustomerStatement,
} from '@/payment/bills/customerBills'
import { resetSaleState } from '@/sale/engine/state/resetSaleState'
import type { KeyPress, StatusKeys } from '@/sale/input/keyPress'
import { resetProduct } from '@/sale/item/resetProduct'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  STATUS_CONFIRMING_EXIT,
  STATUS_CUSTOMER_PAYING_BILL,
  STATUS_MANAGING_CUSTOMER_ORDER,
  STATUS_MOVING_CASHIER,
  STATUS_SELECTING_PRICE_LIST,
  STATUS_VIEWING_CASHIER_HISTORY,
  STATUS_VIEWING_CUSTOMER_PURCHASES,
  STATUS_VIEWING_CUSTOMER_STATEMENT,
} from '@/type/sale'

/**
 * Each status lists its own rules, so one key can mean different things: REPRINT_SALE opens the
 * statement from the bill payment and prints it once it is open, and likewise opens the cashier's
 * history and then reprints a movement. Every status here has a CANCEL, so a new one needs it too
 * or Esc has no rule in this table. The purchase moves pass on the index plus or minus one
 * unchecked and leave the ends of the list to selectCustomerLastPurchase.
 */
export const SIDE_STEP_KEYS: StatusKeys = {
  [STATUS_CUSTOMER_PAYING_BILL]: [
    { key: 'CANCEL', act: () => closeCustomerBillPayment() },
    { key: 'REPRINT_SALE', act: () => loadCustomerStatement() },
  ],
  [STATUS_VIEWING_CUSTOMER_STATEMENT]: [
    { key: 'CANCEL', act: () => closeCustomerStatement() },
    { key: 'REPRINT_SALE', act: () => printCustomerStatement() },
    { key: 'MOVE_RIGHT', act: () => changeCustomerStatementPeriod(1) },
    { key: 'MOVE_LEFT', act: () => changeCustomerStatementPeriod(-1) },
  ],
  [STATUS_MANAGING_CUSTOMER_ORDER]: [{ key: 'CANCEL', act: () => closeCustomerOrderView() }],
  [STATUS_VIEWING_CUSTOMER_PURCHASES]: [
    { key: 'CANCEL', act: () => closeCustomerLastPurchases() },
    { key: 'CONFIRM', act: repeatSelectedPurchase },
    { key: 'MOVE_UP', act: ({ sale }) => selectCustomerLastPurchase(sale.customerLastPurchasesSelectedIndex - 1) },
    { key: 'MOVE_DOWN', act: ({ sale }) => selectCustomerLastPurchase(sale.customerLastPurchasesSelectedIndex + 1) },
  ],

  [STATUS_MOVING_CASHIER]: [
    { key: 'CANCEL', act: () => closeCashierMovement() },
    { key: 'REPRINT_SALE', act: () => openCashierHistory() },
  ],
  [STATUS_VIEWING_CASHIER_HISTORY]: [
    { key: 'CANCEL', act: () => closeCashierHistory() },
    { key: 'REPRINT_SALE', act: () => reprintCashierHistoryMovement() },
    { key: 'DELETE_CASHIER_MOVEMENT', act: () => deleteCashierHistoryMovement() },
  ],

  [STATUS_SELECTING_PRICE_LIST]: [
    // An opened comanda or a billed budget has its lines already: only the new product is given up.
    { key: 'CANCEL', act: ({ sale }) => (sale.productList.length > 0 ? resetProduct() : resetSaleState()) },
  ],
  [STATUS_CONFIRMING_EXIT]: [
    { key: 'CANCEL', act: ({ backStatus }) => updateSaleReducer({ saleStatus: backStatus }) },
    {
      key: 'CONFIRM',
      // A thunk, unlike the CANCEL above, because it has to do two things in a fixed order.
      act:
        ({ backStatus }) =>
        dispatch => {
          // The status goes back before the page changes. Otherwise the sale would be left
          // standing at the exit question while the operator is at /Home.
          dispatch(updateSaleReducer({ saleStatus: backStatus }))
          navigateTo('/Home')
        },
    },
  ],
}

/**
 * Takes the purchase that MOVE_UP and MOVE_DOWN have selected, read from the sale as it was when
 * the key was pressed.
 */
function repeatSelectedPurchase({ sale }: KeyPress) {
  const purchase = sale.customerLastPurchases[sale.customerLastPurchasesSelectedIndex]
  // With an empty list the index finds undefined, and Enter then returns that instead of an action
  // to repeat.
  return purchase && repeatCustomerPurchase(purchase)
}
