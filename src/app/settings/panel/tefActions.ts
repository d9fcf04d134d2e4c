/**
 * The buttons of the TEF panel. Both use the model that is being edited; all else the TEF client reads from the saved
 * settings.
 */

import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { showFailure } from '@/settings/showFailure'
import { startTefAdministrativeMenu, startTefLogin } from '@/tef/cardOperations'

export function logInToTef(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      await dispatch(startTefLogin(getState().SceneSettings.values.tef?.model))
    } catch (error) {
      dispatch(showFailure(error))
    }
  }
}

export function openTefAdministrativeMenu(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const model = getState().SceneSettings.values.tef?.model
    try {
      if (!model) throw new Error('Informe o modelo do TEF.')
      // SiTef asks its questions on our screen; the other clients bring windows of their own.
      if (model !== 'sitef') dispatch(setLoading(true, '__hide'))
      await dispatch(startTefAdministrativeMenu(model))
    } catch (error) {
      dispatch(showFailure(error))
    } finally {
      dispatch(setLoading(false))
    }
  }
}
