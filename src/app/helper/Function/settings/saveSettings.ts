import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { setAppFullScreen } from '@/helper/Function/appWindow'
import { sleep } from '@/helper/Function/sleep'
import type { SettingsPatch, StoredSettings } from '@/type/HelperSettings'
import { SETTINGS_KEY } from './getLocalSettings'
import { mergeSettings } from './mergeSettings'
import { protectSecrets } from './secretSettings'

const SETTLE_MS = 100

/**
 * Changes settings, in the store and on the disk: one key of one section is enough. Nothing is awaited before both are
 * changed, so that two saves at once never lose each other's keys.
 */
export function saveSettings(patch: SettingsPatch | StoredSettings): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const before = getState().HelperChosenSettings
    const settings = mergeSettings(before, patch)
    dispatch({ type: 'HELPER_SETTINGS', data: settings })
    storage.setItem(SETTINGS_KEY, JSON.stringify(protectSecrets(settings)))
    await sleep(SETTLE_MS)
    if (settings.general.fullScreen !== before.general.fullScreen) setAppFullScreen(settings.general.fullScreen)
  }
}
