import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { setAppFullScreen } from '@/helper/Function/appWindow'
import { writeLocalFile } from '@/helper/Function/localFiles'
import { sleep } from '@/helper/Function/sleep'
import type { SettingsPatch, StoredSettings } from '@/type/HelperSettings'
import { SETTINGS_KEY } from './getLocalSettings'
import { mergeSettings } from './mergeSettings'
import { protectSecrets } from './secretSettings'

const SETTLE_MS = 100

/** The copy outside the browser's profile, from which a terminal that lost its storage gets its registration back. */
export const MIRROR_FILE = 'settings.json'

export const isRegistered = ({ system, server }: StoredSettings) =>
  system?.initialized === true && Boolean(server?.deviceId)

/** Changes settings, in the store and on the disk, and is done when it returns: one key of one section is enough. */
export function changeSettings(patch: SettingsPatch | StoredSettings): AppThunk {
  return (dispatch, getState) => {
    const settings = mergeSettings(getState().HelperSettings, patch)
    dispatch({ type: 'HELPER_SETTINGS', data: settings })
    const text = JSON.stringify(protectSecrets(settings))
    storage.setItem(SETTINGS_KEY, text)
    // Settings that lost the registration must not replace the copy that has it, just when that is needed.
    if (!isRegistered(settings)) return
    writeLocalFile(MIRROR_FILE, text).catch(error =>
      console.error('Não foi possível salvar as configurações em um arquivo temporário:', error),
    )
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
