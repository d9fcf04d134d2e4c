/*
 * Decides from the sale's state and the settings whether the service fee is due, and hands it to
 * the surcharge command as a percentage, with the sale's status kept.
 */
import type { AppThunk } from '@/core'
import { shouldAutoApply10Percent } from '@/order'
import { applySaleSurcharge } from '@/sale/engine'

const SERVICE_FEE_PERCENT = 10

/** Adds the service fee once, unless the sale carries a surcharge already or the fee was waived. */
export function applyAutomaticServiceFee(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const { productList, totalSurcharge, surchargeWaived, serviceOrder, preSaleType, selectedPreSale } = SceneSale
    // `every` is true for an empty list, so a sale without lines gets no fee, just like one whose
    // lines are all cancelled.
    if (productList.every(line => line.cancelled) || totalSurcharge > 0 || surchargeWaived || serviceOrder) return
    if (!shouldAutoApply10Percent(HelperSettings, preSaleType, Boolean(selectedPreSale))) return
    const options = { skipPermission: true, keepStatus: true, serviceFee: true }
    await dispatch(applySaleSurcharge(SERVICE_FEE_PERCENT, 'percent', true, false, options))
  }
}
