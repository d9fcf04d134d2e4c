/*
 * Turns the working copy into editable JSON and back without showing its secrets. Opening replaces
 * each secret that is set by a mask, and confirming puts the stored secret back wherever the mask
 * was left untouched.
 */
import { showAlert } from '@/core/slices/dialogQueue'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { readSetting } from '@/helper/Function/settings/readSetting'
import { changeSecrets } from '@/helper/Function/settings/secretSettings'
import { updateSettingsScene } from '@/settings/workingCopy'
import type { StoredSettings } from '@/type/HelperSettings'

/** Stands in the text for a secret that is set. */
export const SECRET_MASK = '•••••••• (oculto)'

export function openAdvancedMode(): AppThunk {
  return (dispatch, getState) => {
    // An unset secret stays null, undefined or empty, so the text still tells set from unset.
    const masked = changeSecrets(getState().SceneSettings.values, secret =>
      (secret ?? '') === '' ? secret : SECRET_MASK,
    )
    const advancedText = JSON.stringify(masked, null, 4)
    dispatch(updateSettingsScene({ advancedText, showAdvancedMode: true, showCopySettings: false }))
  }
}

/** The text becomes the working copy. A mask that was left in place stands for the secret behind it. */
export function confirmAdvancedMode(): AppThunk {
  return (dispatch, getState) => {
    // Both come from the same state, so a mask is resolved against the working copy as it is at
    // confirmation. Text that is not valid JSON throws before the update: the alert appears, and
    // the dialog stays open with the text.
    const { advancedText, values: before } = getState().SceneSettings
    try {
      const values = changeSecrets(JSON.parse(advancedText) as StoredSettings, (typed, key) =>
        typed === SECRET_MASK ? readSetting(before, key) : typed,
      )
      dispatch(updateSettingsScene({ values, showAdvancedMode: false }))
    } catch (error) {
      dispatch(showAlert(getErrorMessage(error)))
    }
  }
}

export function openCopySettings(): AppThunk {
  return updateSettingsScene({ showAdvancedMode: false, showCopySettings: true })
}
