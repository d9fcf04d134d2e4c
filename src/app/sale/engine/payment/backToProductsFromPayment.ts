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

/** What discounts on the whole sale gave, in cents. The club gives its part again by itself. */
const getSaleDiscount = ({ SceneSale }: AppState) =>
  sumBy(SceneSale.productList, line => toCents(line.prorated_discount) - toCents(line.clubSaleDiscount))

/** What an operator charged on the whole sale, in cents. An automatic service fee comes again by itself. */
function getSaleSurcharge({ SceneSale, HelperSettings }: AppState): number {
  const { productList, preSaleType, selectedPreSale } = SceneSale
  const isFeeAutomatic = shouldAutoApply10Percent(HelperSettings, preSaleType, Boolean(selectedPreSale))
  return sumBy(
    productList,
    ({ prorated_surcharge, prorated_service_fee }) =>
      toCents(prorated_surcharge) - (isFeeAutomatic ? toCents(prorated_service_fee) : 0),
  )
}

/** Back to the items, at their prices before the payment phase. Cashback is given back; other payments stay. */
export function backToProductsFromPayment(): AppThunk<Promise<void>> {
  return runSaleCommand(async (dispatch, getState) => {
    const { SceneSale: sale, HelperSettings: settings } = getState()
    const hasClub = settings.mercafacil?.active || sale.customerFidelity
    const clubCashback = hasClub && String(settings.mercafacil?.idpaymentmethodCashback)
    const isCashback = ({ type, idpaymentmethod }: SalePayment) =>
      type === 'cashback' || idpaymentmethod === clubCashback
    // The guest whose cashback paid a part of the comanda may have left.
    const paymentList = sale.paymentList.filter(payment => wasPaidBefore(sale, payment) || !isCashback(payment))
    const discountBefore = getSaleDiscount(getState())
    const surchargeBefore = getSaleSurcharge(getState())
    const hadDeliveryFee = getState().SceneSale.totalDeliveryFee > 0
    dispatch(updateSaleReducer({ paymentList }))
    await dispatch(leavePaymentPhase())
    dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_PRODUCT, paymentMethodAdjustment: null }))
    // The customer may have been promised the discount: the operator hears that it is gone.
    if (getSaleDiscount(getState()) < discountBefore) {
      showFastMessage('O desconto da venda foi retirado. Informe-o de novo no pagamento.', 'warning')
    }
    if (getSaleSurcharge(getState()) < surchargeBefore) {
      const dropped = hadDeliveryFee
        ? 'A taxa de entrega foi retirada. Informe-a'
        : 'O acréscimo da venda foi retirado. Informe-o'
      showFastMessage(`${dropped} de novo no pagamento.`, 'warning')
    }
  })
}
