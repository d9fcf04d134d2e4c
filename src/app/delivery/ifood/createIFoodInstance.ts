import { HelperIFood } from '@/core/slices/HelperIFood'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { IFoodIntegration } from './IFoodIntegration'

export const updateHelperIFood = HelperIFood.updateReducer

/** Answers the one integration of this run; the first call creates it. */
export function createIFoodInstance(): AppThunk<IFoodIntegration> {
  return (dispatch, getState) => {
    const known = getState().HelperIFood.instance
    if (known instanceof IFoodIntegration) return known
    const instance = new IFoodIntegration(dispatch, getState)
    dispatch(updateHelperIFood({ instance }))
    void checkMerchantStatus(instance)
    return instance
  }
}

/** Learns whether the store is open at iFood. A failure is a status too. */
export async function checkMerchantStatus(ifood: IFoodIntegration): Promise<void> {
  if (!ifood.settings.active) return
  try {
    const [{ state, message }] = ifood.isCloudManaged()
      ? [{ state: 'OK', message: {} }]
      : await ifood.apiMerchantStatus()
    ifood.dispatch(updateHelperIFood({ merchantStatus: state, merchantStatusMessage: message }))
  } catch (error) {
    const merchantStatusMessage = { title: 'Houve uma falha', description: getErrorMessage(error) }
    ifood.dispatch(updateHelperIFood({ merchantStatus: 'ERROR', merchantStatusMessage }))
  }
}
