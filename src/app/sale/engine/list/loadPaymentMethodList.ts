/*
 * Reads the active payment methods from the database, keeps those that pass one chain of tests on
 * settings and operation, and stores them in sequence. The tests reject one by one, so a method is
 * offered when none of them objects.
 */
import type { AppState, AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import type { PaymentMethodRecord } from '@/type/database'
import { OPERATION_BUDGET, OPERATION_SALE, SALEMODEL_SELFCHECKOUT } from '@/type/sale'

/** Lists the payment methods that this terminal may offer for this operation, and selects the first. */
export function loadPaymentMethodList(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const methods = await db.paymentmethod.where('active').equals(1).toArray()
    // The state is read after the database has answered, so the filter sees the operation of that
    // moment.
    const paymentMethodList = methods
      .filter(method => isOffered(method, getState()))
      .sort((a, b) => Number(a.sequence ?? 0) - Number(b.sequence ?? 0))
    // List and selection change in one update, so an index of the old list is not applied to the
    // new one.
    dispatch(updateSaleReducer({ paymentMethodList, selectedPaymentMethodIndex: 0 }))
  }
}

/** Only an exact 0 takes a method out: older records lack the field. */
const isSwitchedOff = (flag: number | null | undefined) => flag !== null && flag !== undefined && Number(flag) === 0

function isOffered(method: PaymentMethodRecord, { SceneSale, HelperSettings: settings }: AppState): boolean {
  const { operation } = SceneSale
  const isSelfCheckout = settings.general.saleModel === SALEMODEL_SELFCHECKOUT
  // This Pix goes through the provider, so a `tefmodel` of another client does not rule it out
  // below.
  const isProviderPix = settings.mercadopago.active && method.type === 'pix' && Number(method.mercadopago) === 1

  if (method.tefmodel && method.tefmodel !== settings.tef.model && !isProviderPix) return false
  if (isSelfCheckout) {
    if (isSwitchedOff(method.enableselfcheckout)) return false
    // Nobody would look whether the guest has an account.
    if (method.type === 'covenant' && !settings.covenant.active) return false
    const isCharged = Boolean(method.tefmodel && method.acquirer)
    const isCovenant = method.type === 'covenant' && settings.covenant.enableOnSelfCheckout
    // With the card client active, a method here needs one of three grounds: a card client and an
    // acquirer, the provider's Pix, or an admitted covenant. Cash has none.
    if (settings.tef.active && !isCharged && !isProviderPix && !isCovenant) return false
  }
  if (operation === OPERATION_SALE && isSwitchedOff(method.enablesale)) return false
  if (operation === OPERATION_BUDGET && isSwitchedOff(method.enablebudget)) return false
  // A deposit is refused for a budget and at the self-checkout, even where customer orders are
  // active.
  if (method.type === 'customer-order') {
    return settings.customerOrder.active && operation === OPERATION_SALE && !isSelfCheckout
  }
  return true
}
