import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppState, AppThunk } from '@/core/store'
import { sumBy } from '@/helper/Function/lists'
import { runSaleCommand } from '@/sale/engine/state/runSaleCommand'
import { wasPaidBefore } from '@/sale/state/salePredicates'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { shouldAutoApply10Percent } from '@/sale/totals/serviceFee'
import { toCents } from '@/sale/totals/splitCents'
import type { SalePayment } from '@/type/SalePayment'
import { STATUS_WAITING_PRODUCT } from '@/type/sale'
import { leavePaymentPhase } from './saleBeforePromotions'

/** What operators gave and charged on the whole sale, in cents. A club's discount and an automatic fee come again by themselves. */
function sumSaleAmounts({ SceneSale, HelperSettings }: AppState): number {
  const { productList, preSaleType, selectedPreSale } = SceneSale
  const isFeeAutomatic = shouldAutoApply10Percent(HelperSettings, preSaleType, selectedPreSale !== null)
  return sumBy(productList, line => {
    const discount = toCents(line.prorated_discount) - toCents(line.clubSaleDiscount)
    return discount + toCents(line.prorated_surcharge) - (isFeeAutomatic ? toCents(line.prorated_service_fee) : 0)
  })
}

/** Back to the items, at their prices before the payment phase. Cashback is given back; other payments stay. */
export function backToProductsFromPayment(): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const clubCashback = settings.mercafacil?.active && String(settings.mercafacil.idpaymentmethodCashback)
    const isCashback = ({ type, idpaymentmethod }: SalePayment) =>
      type === 'cashback' || idpaymentmethod === clubCashback
    // The guest whose cashback paid a part of the comanda may have left.
    const paymentList = sale.paymentList.filter(payment => wasPaidBefore(sale, payment) || !isCashback(payment))
    const amountsBefore = sumSaleAmounts(getState())
    dispatch(updateSaleReducer({ paymentList }))
    await dispatch(leavePaymentPhase())
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, paymentMethodAdjustment: null }))
    // The customer was promised the discount, or owes the delivery.
    if (sumSaleAmounts(getState()) < amountsBefore) {
      showFastMessage('O desconto ou acréscimo da venda foi retirado. Informe-o de novo no pagamento.', 'warning')
    }
  })
}
