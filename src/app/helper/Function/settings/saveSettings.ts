import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { setAppFullScreen } from '@/helper/Function/appWindow'
import { sleep } from '@/helper/Function/sleep'
import type { SettingsPatch, StoredSettings } from '@/type/HelperSettings'
import { SETTINGS_KEY } from './getLocalSettings'
import { mergeSettings } from './mergeSettings'
import { protectSecrets } from './secretSettings'

const SETTLE_MS = 100

/** Changes settings, in the store and on the disk, and is done when it returns: one key of one section is enough. */
export function changeSettings(patch: SettingsPatch | StoredSettings): AppThunk {
  return (dispatch, getState) => {
    const settings = mergeSettings(getState().HelperSettings, patch)
    dispatch({ type: 'HELPER_SETTINGS', data: settings })
    storage.setItem(SETTINGS_KEY, JSON.stringify(protectSecrets(settings)))
  }
}

/**
 * Changes settings, and the window where they say so. Nothing is awaited before the change, so that two saves at once
 * never lose each other's keys.
 */
export function saveSettings(patch: SettingsPatch | StoredSettings): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { fullScreen } = getState().HelperSettings.general
    dispatch(changeSettings(patch))
    const { general } = getState().HelperSettings
    await sleep(SETTLE_MS)
    if (general.fullScreen !== fullScreen) setAppFullScreen(general.fullScreen)
  }
}
