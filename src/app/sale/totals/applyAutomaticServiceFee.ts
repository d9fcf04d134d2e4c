import type { AppState, AppThunk } from '@/core/store'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { shouldAutoApply10Percent } from '@/order/rules/orderSettings'
import { isMarketplaceSale } from '@/payment/pricing/isMarketplaceSale'
import { applySaleSurcharge, getSurchargeWeight } from './applySaleSurcharge'
import { takePercent } from './splitCents'

export const SERVICE_FEE_PERCENT = 10

/** Adds the service fee once, unless the sale carries a surcharge already, the fee was waived, or a marketplace has charged. */
export function applyAutomaticServiceFee(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (!isFeeDue(getState(), getState().SceneSale.totalSurcharge)) return
    const options = { skipPermission: true, keepStatus: true, serviceFee: true }
    await dispatch(applySaleSurcharge(SERVICE_FEE_PERCENT, 'percent', true, false, options))
  }
}

function isFeeDue({ SceneSale, HelperSettings }: AppState, surcharge: number): boolean {
  const { productList, surchargeWaived, serviceOrder, preSaleType, selectedPreSale } = SceneSale
  const lines = productList.filter(line => !line.cancelled)
  // What a payment's method added is no surcharge of the sale: the fee is still due.
  const ofPayments = sumBy(lines, line => line.prorated_paymentmethod_surcharge ?? 0)
  const hasSurcharge = roundDecimals(surcharge - ofPayments, 2) > 0
  if (lines.length === 0 || hasSurcharge || surchargeWaived || serviceOrder || isMarketplaceSale(SceneSale))
    return false
  return shouldAutoApply10Percent(HelperSettings, preSaleType, Boolean(selectedPreSale))
}

/**
 * The service fee of a sale that has yet to go to the payment. What an earlier bill left on its lines knows nothing of
 * what was ordered since, nor that it was waived.
 */
export function forecastServiceFee(state: AppState): number {
  const { productList, totalSurcharge, totalServiceFee, surchargeWaived } = state.SceneSale
  if (!isFeeDue(state, totalSurcharge - totalServiceFee)) return surchargeWaived ? 0 : totalServiceFee
  const base = sumBy(productList, line => (line.cancelled ? 0 : getSurchargeWeight(line, true)))
  return takePercent(base, SERVICE_FEE_PERCENT) / 100
}
