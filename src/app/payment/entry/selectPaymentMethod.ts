import type { AppThunk } from '@/core/store'
import { startCustomerOrderPayment } from '@/order/customerOrder/customerOrderPayment'
import { isCresceVendasCashback } from '@/payment/club/cresceVendas/cresceVendasCashback'
import { finalizeSale } from '@/payment/finalize/finalizeSale'
import { readAhead } from '@/payment/finalize/readAhead'
import { applyMethodPromotions, leavePaymentMethod } from '@/sale/engine/promotion/methodPromotions'
import { isSaleOver } from '@/sale/engine/state/runSaleCommand'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { computePaymentMethodAdjustment } from '@/sale/totals/paymentMethodAdjustment'
import {
  PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD,
  STATUS_SHOWING_PROMOTION_SUMARY,
  STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT,
  STATUS_WAITING_PAYMENT_VALUE,
} from '@/type/sale'

/** Chooses how the next amount is paid; what the method gives or takes is settled before its amount is asked. */
export function selectPaymentMethod(index: number | null = null): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const refuse = (interactiveError: string) => dispatch(updateSaleReducer({ interactiveError }))
    dispatch(
      updateSaleReducer({
        // A touch leaves the last refusal on the prompt line, where a key would have taken it away.
        interactiveError: '',
        // Those of the card before are no cash in installments.
        paymentInstallments: 1,
        ...(index !== null && { selectedPaymentMethodIndex: index }),
      }),
    )

    const { SceneSale: sale, HelperSettings: settings } = getState()
    const chosenIndex = sale.selectedPaymentMethodIndex
    const method = sale.paymentMethodList[chosenIndex ?? -1]
    // A billed budget may be paid already, and so is a sale whose finalization failed.
    if (sale.totalRemaining <= 0) {
      await dispatch(finalizeSale())
      return
    }
    if (!method) return refuse('Meio de pagamento não encontrado')
    const isCashback = isCresceVendasCashback(getState(), method.idpaymentmethod)
    if (isCashback && !sale.customerCpfCnpj) return refuse('CPF/CNPJ do cliente não foi informado')
    if (method.type === 'customer-order') return dispatch(startCustomerOrderPayment(method))
    const useMode = settings.saleReturn.exchangeVoucherUseMode ?? 'document'
    if (method.type === 'exchange' && useMode === 'document') {
      return dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_EXCHANGE_VOUCHER_DOCUMENT }))
    }

    await dispatch(leavePaymentMethod())
    if (dispatch(isSaleOver())) return
    await dispatch(applyMethodPromotions())
    await dispatch(computePaymentMethodAdjustment(method))
    if (dispatch(isSaleOver())) return

    const { totalRemaining, promotionSumary } = getState().SceneSale
    if (totalRemaining <= 0) {
      await dispatch(finalizeSale())
      return
    }
    const hasSummary = promotionSumary[PROMOTION_TRIGGER_ON_SELECT_PAYMENT_METHOD].length > 0
    dispatch(
      updateSaleReducer({
        selectedPaymentMethodIndex: chosenIndex,
        paymentValue: method.requirevalueentry ? 0 : totalRemaining,
        saleStatus: hasSummary ? STATUS_SHOWING_PROMOTION_SUMARY : STATUS_WAITING_PAYMENT_VALUE,
      }),
    )
    void readAhead(getState().SceneSale)
  }
}
