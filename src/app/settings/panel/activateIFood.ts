import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { IFoodIntegration } from '@/delivery/ifood/IFoodIntegration'
import { isWebAddress, openExternalUrl } from '@/helper/Function/appWindow'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { listSettingsKeys, omitSettingsKeys } from '@/helper/Function/settings/diffSettings'
import { escapeHtml } from '@/helper/Function/text'
import { changeSetting, changeSettingsValues, updateSettingsScene } from '@/settings/workingCopy'

const NOT_AUTHORIZED_YET = {
  authorizationCode: null,
  accessToken: null,
  accessTokenValidity: null,
  refreshToken: null,
  authorizationExpired: false,
}

/** Switches iFood on in the working copy, and opens the page on which the store's owner gets the authorization code. */
export function activateIFood(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    // The Portal holds the authorization of a grocery.
    if (getState().SceneSettings.values.ifood?.operationType === 'grocery')
      return dispatch(changeSetting('ifood.active', true))

    dispatch(updateSettingsScene({ ifoodAuthorizationLoading: true }))
    try {
      const { authorizationCodeVerifier, verificationUrlComplete } = await new IFoodIntegration(
        dispatch,
        getState,
      ).apiOauthUserCode()
      if (!isWebAddress(verificationUrlComplete))
        throw new Error('O iFood não informou um endereço de autorização válido.')
      const authorization = { ifood: { ...NOT_AUTHORIZED_YET, active: true, authorizationCodeVerifier } }
      dispatch(changeSettingsValues(authorization))
      // Every key of the authorization is saved, also one that equals the value of before: the store's may change until
      // the operator has the code. So they are taken out of what the changes are compared with.
      const { initialValues } = getState().SceneSettings
      const others = initialValues && omitSettingsKeys(initialValues, listSettingsKeys(authorization))
      dispatch(updateSettingsScene({ initialValues: others }))
      openExternalUrl(verificationUrlComplete)
    } catch (error) {
      const message = getErrorMessage(error)
      console.error('activateIFood', error)
      reportError('high', 'ifood-sync', `Falha ao iniciar a autorização da loja no iFood: ${message}`)
      showFastMessage(escapeHtml(message), 'error')
    } finally {
      dispatch(updateSettingsScene({ ifoodAuthorizationLoading: false }))
    }
  }
}
