import type { AppThunk } from '@/core/store'
import type { PreSale } from '@/type/SceneSale'
import { loadPreSale } from './loadPreSale'

/** Anybody may look at a comanda. A waiter who would change it and must log in first opens it instead, which asks him. */
export function asKnownWaiter(change: AppThunk<unknown>, preSale?: PreSale): AppThunk<Promise<unknown>> {
  return async (dispatch, getState) => {
    const { SceneSale, HelperSettings } = getState()
    const mustLogIn = HelperSettings.presale.requireSellerPassword && !SceneSale.sellerAuthenticated
    return dispatch(mustLogIn ? loadPreSale(preSale) : change)
  }
}
