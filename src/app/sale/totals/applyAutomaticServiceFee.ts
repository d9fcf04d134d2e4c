import type { AppThunk } from '@/core/store'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { shouldAutoApply10Percent } from '@/order/rules/orderSettings'
import { isMarketplaceSale } from '@/payment/pricing/isMarketplaceSale'
import { applySaleSurcharge } from './applySaleSurcharge'

export const SERVICE_FEE_PERCENT = 10

/** Adds the service fee once, unless the sale carries a surcharge already, the fee was waived, or a marketplace has charged. */
export function applyAutomaticServiceFee(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const { productList, totalSurcharge, surchargeWaived, serviceOrder, preSaleType, selectedPreSale } = SceneSale
    const lines = productList.filter(line => !line.cancelled)
    // What a payment's method added is no surcharge of the sale: the fee is still due.
    const ofPayments = sumBy(lines, line => line.prorated_paymentmethod_surcharge ?? 0)
    const hasSurcharge = roundDecimals(totalSurcharge - ofPayments, 2) > 0
    if (lines.length === 0 || hasSurcharge || surchargeWaived || serviceOrder || isMarketplaceSale(SceneSale)) return
    if (!shouldAutoApply10Percent(HelperSettings, preSaleType, Boolean(selectedPreSale))) return
    await dispatch(chargeServiceFee())
  }
}

/** What takes something off the sale takes its part off the fee: the guest pays 10 % of what he owes. */
export function adjustServiceFee(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (getState().SceneSale.totalServiceFee > 0) await dispatch(chargeServiceFee())
  }
}

function chargeServiceFee(): AppThunk<Promise<void>> {
  const options = { skipPermission: true, keepStatus: true, serviceFee: true }
  return applySaleSurcharge(SERVICE_FEE_PERCENT, 'percent', true, false, options)
}
