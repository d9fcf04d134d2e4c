import type { AppThunk } from '@/core/store'
import { shouldAskFidelityOrVipCpf } from '@/helper/Function/settings/loyaltySettings'
import { isMarketplaceSale } from '@/payment/pricing/isMarketplaceSale'
import { updateSaleReducer } from '@/sale/state/updateSaleReducer'
import { SALEMODEL_SELFCHECKOUT, STATUS_WAITING_FIDELITY_CPFCNPJ, STATUS_WAITING_PRODUCT } from '@/type/sale'
import { NO_ENTRY } from './resetProduct'
import { isAskingStartQuestion, verifyRequestsOnFirstProduct } from './verifyRequestsOnFirstProduct'

/** The whole entry is in the sale: clears it and goes on to what the sale asks next, or to the next product. */
export function finishEntry(isFirstEntry: boolean): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (isAskingStartQuestion(getState().SceneSale)) {
      // A prompt or the PinPad waits for the customer: it would close if the status changed for a moment.
      dispatch(updateSaleReducer(NO_ENTRY))
      return
    }
    if (!isFirstEntry && !getState().SceneSale.verifyingRequestsOnFirstProduct) {
      dispatch(updateSaleReducer({ ...NO_ENTRY, saleStatus: STATUS_WAITING_PRODUCT }))
      return
    }
    dispatch(updateSaleReducer(NO_ENTRY))
    await dispatch(verifyRequestsOnFirstProduct(isFirstEntry))

    const { SceneSale, HelperSettings } = getState()
    const asksForLoyalty =
      isFirstEntry &&
      !SceneSale.verifyingRequestsOnFirstProduct &&
      !isMarketplaceSale(SceneSale) &&
      HelperSettings.general.saleModel !== SALEMODEL_SELFCHECKOUT &&
      shouldAskFidelityOrVipCpf(HelperSettings)
    if (asksForLoyalty) dispatch(updateSaleReducer({ saleStatus: STATUS_WAITING_FIDELITY_CPFCNPJ }))
  }
}
