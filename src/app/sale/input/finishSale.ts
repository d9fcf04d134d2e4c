import type { AppThunk } from '@/core/store'
import { requiresCustomerCpfForAlcoholic } from '@/payment/customer/customerRequirements'
import { openCustomerRegistration } from '@/payment/customer/openCustomerRegistration'
import { isSaleReturnWithNfe } from '@/sale/engine/document/isSaleReturnWithNfe'
import { askReturnCustomerCpfCnpj } from '@/sale/engine/document/returnType'
import { loadPaymentMethodList } from '@/sale/engine/list/loadPaymentMethodList'
import { checkSaleTotalLimit } from '@/sale/engine/payment/checkSaleTotalLimit'
import { goToPayment } from '@/sale/engine/payment/goToPayment'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { tellLostText } from '@/sale/item/tellLostText'
import { isPaidOperation } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import {
  STATUS_CONFIRMING_FINISH_DOCUMENT,
  STATUS_WAITING_CUSTOMER_CPFCNPJ,
  STATUS_WAITING_PAYMENT_METHOD,
  STATUS_WAITING_PRODUCT,
} from '@/type/sale'

/** Takes the sale to its payment. A second press while the first is on its way changes nothing. */
export function finishSale(): AppThunk<Promise<void>> {
  return runSaleCommand(leaveProductEntry(), { joinAs: 'FINISH_SALE' })
}

function leaveProductEntry(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    // A product that was still on its way may have stopped the sale with a question.
    if (SceneSale.saleStatus !== STATUS_WAITING_PRODUCT || !(SceneSale.totalItems > 0)) return
    // A code without its Enter is no product. At the touch counter it stands in the search field.
    const searched = document.querySelector<HTMLInputElement>('#categorizedSelectionSearch')?.value
    if (SceneSale.interactiveHumanIn || searched) tellLostText()
    await dispatch(isPaidOperation(HelperSettings, SceneSale) ? askForPayment() : askToFinish())
  }
}

function askForPayment(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (dispatch(checkSaleTotalLimit())) return
    await dispatch(loadPaymentMethodList())
    dispatch(updateSaleReducer({ billPrintAsked: false }))

    const state = getState()
    const { general } = state.HelperSettings
    const isCpfCnpjWanted =
      (general.autoAskCustumerCpfCnpj && !state.SceneSale.customerCpfCnpjAskedOnStart) ||
      general.forceCustomerCpfCnpjOnSale ||
      requiresCustomerCpfForAlcoholic(state)
    if (state.SceneSale.customerCpfCnpj || !isCpfCnpjWanted) {
      await dispatch(goToPayment())
      return
    }
    dispatch(
      updateSaleReducer({
        saleStatus: STATUS_WAITING_CUSTOMER_CPFCNPJ,
        nextSaleStatus: STATUS_WAITING_PAYMENT_METHOD,
      }),
    )
  }
}

/** Returns and unpaid budgets only need a yes; a return with a fiscal document also its customer. */
function askToFinish(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale } = getState()
    const { customerCpfCnpj } = SceneSale
    if (isSaleReturnWithNfe(SceneSale)) {
      if (!customerCpfCnpj) {
        await dispatch(askReturnCustomerCpfCnpj())
        return
      }
      if (!SceneSale.selectedCustomer?.idcustomer) {
        await dispatch(openCustomerRegistration(customerCpfCnpj, 'product'))
        return
      }
    }
    dispatch(updateSaleReducer({ saleStatus: STATUS_CONFIRMING_FINISH_DOCUMENT }))
  }
}
