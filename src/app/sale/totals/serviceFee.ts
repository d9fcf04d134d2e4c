import type { AppThunk } from '@/core/store'
import { sumBy } from '@/helper/Function/lists'
import { roundDecimals } from '@/helper/Function/numbers'
import { isMarketplaceSale } from '@/payment/pricing/isMarketplaceSale'
import type { HelperSettings } from '@/type/HelperSettings'
import { PRESALETYPE_DEFAULT } from '@/type/sale'
import { applySaleSurcharge } from './applySaleSurcharge'
import { takePercent, toCents } from './splitCents'

/**
 * The 10 % of the waiters: a tenth of what the lines owe when the sale comes to its payment, or a comanda's bill is printed.
 * Whoever goes back to the items takes them off with the other prices of the payment (`saleBeforePromotions.ts`), and the next
 * way there works them out anew; so does a comanda that is opened again (`reopenLines`). A line that is cancelled or sold in
 * another quantity takes its part along. A waiver takes them off, and a surcharge or delivery fee that is typed for the whole
 * sale takes their place.
 */
const SERVICE_FEE_PERCENT = 10

/** Whether the store charges the fee on this kind of sale. */
export function shouldAutoApply10Percent(
  { general }: Pick<HelperSettings, 'general'>,
  preSaleType: string | null | undefined,
  isPreSaleSelected: boolean,
): boolean {
  if (!general.autoAplly10Percent) return false
  return !general.autoApply10PercentOnlyPreSale || (isPreSaleSelected && preSaleType === PRESALETYPE_DEFAULT)
}

/** An operator who asks for it needs the permission for surcharges. */
export function chargeServiceFee(isAskedFor = false): AppThunk<Promise<void>> {
  const options = { skipPermission: !isAskedFor, keepStatus: true, serviceFee: true }
  return applySaleSurcharge(SERVICE_FEE_PERCENT, 'percent', !isAskedFor, false, options)
}

export function dropServiceFee(): AppThunk<Promise<void>> {
  return applySaleSurcharge(0, 'value', true, false, { skipPermission: true, keepStatus: true })
}

/** What the service fee of an amount is. */
export function getServiceFee(amount: number): number {
  return takePercent(toCents(amount), SERVICE_FEE_PERCENT) / 100
}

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
    if (shouldAutoApply10Percent(HelperSettings, preSaleType, Boolean(selectedPreSale))) {
      await dispatch(chargeServiceFee())
    }
  }
}
