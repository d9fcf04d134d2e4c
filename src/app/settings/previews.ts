/** Theme and zoom are the two settings that show before they are saved. */

import type { AppThunk } from '@/core/store'
import { changeSetting, updateSettingsScene } from './workingCopy'

function applyZoom(factor: unknown): void {
  document.body.style.zoom = String(Number(factor) || 1)
}

export function previewTheme(theme: string): AppThunk {
  return dispatch => {
    dispatch(changeSetting('general.theme', theme))
    dispatch(updateSettingsScene({ themePreview: theme }))
  }
}

export function previewZoom(percent: number): AppThunk {
  return dispatch => {
    // Applied before the setting changes, which draws the scene again: it takes its height from the zoom.
    applyZoom(percent / 100)
    dispatch(changeSetting('general.applicationZoom', percent / 100))
  }
}

/** Shows the saved theme and zoom. */
export function endPreviews(): AppThunk {
  return (dispatch, getState) => {
    applyZoom(getState().HelperSettings.general.applicationZoom)
    dispatch(updateSettingsScene({ themePreview: null }))
  }
}
