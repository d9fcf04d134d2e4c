/** The scene edits a copy of the settings. Nothing of it reaches the terminal before `saveSettingsScene`. */

import { SceneSettings } from '@/core/slices/SceneSettings'
import type { AppThunk } from '@/core/store'
import { isRecord } from '@/helper/Function/json'
import { mergeSettings } from '@/helper/Function/settings/mergeSettings'
import { DEFAULT_SETTINGS, type HelperSettings, type SettingsKey, type StoredSettings } from '@/type/HelperSettings'

/** Printers built into a device whose paper has one width. */
const FIXED_COLUMNS: Record<string, string> = { gs300: '48', gpos: '36' }

export const updateSettingsScene = SceneSettings.updateReducer

export function loadSettingsScene(): AppThunk {
  return (dispatch, getState) => {
    const values = getState().HelperSettings
    dispatch(updateSettingsScene({ ...SceneSettings.initialState, values, initialValues: values }))
  }
}

export function changeSettingsValues(patch: StoredSettings): AppThunk {
  return (dispatch, getState) => {
    const merged = mergeSettings(getState().SceneSettings.values, patch)
    const { model, connection, address } = merged.printer ?? {}
    const isBuiltIn = (model === 'escpos' || model === 'escdaruma') && connection === 'manufacturer'
    const columns = isBuiltIn ? FIXED_COLUMNS[address ?? ''] : undefined
    dispatch(updateSettingsScene({ values: columns ? mergeSettings(merged, { printer: { columns } }) : merged }))
  }
}

/** Changes one setting of the working copy, and in the same step those that depend on it. */
export function changeSetting(key: SettingsKey, value: unknown, also: StoredSettings = {}): AppThunk {
  const [section = '', name = ''] = key.split('.')
  return changeSettingsValues(mergeSettings(also, { [section]: { [name]: value } }))
}

/** The working copy with an empty record for each section that it lacks, so that reading a key never fails. */
export function withAllSections(values: StoredSettings): HelperSettings {
  const sections: Record<string, unknown> = values
  const missing = Object.keys(DEFAULT_SETTINGS).filter(section => !isRecord(sections[section]))
  return { ...values, ...Object.fromEntries(missing.map(section => [section, {}])) } as HelperSettings
}
