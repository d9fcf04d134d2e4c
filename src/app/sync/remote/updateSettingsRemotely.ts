import type { AppThunk } from '@/core/store'
import { isRecord } from '@/helper/Function/json'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { invalidInput, RecordField, type RequestResult, readInput } from './remoteRequest'

/** Saves a settings patch of the back office and answers with the settings as they are now. */
export function updateSettingsRemotely(input: unknown): AppThunk<Promise<RequestResult>> {
  return async (dispatch, getState) => {
    const patch = readInput(RecordField, input)
    for (const [section, current] of Object.entries(getState().HelperSettings)) {
      const change = patch[section] ?? {}
      if (isRecord(current) && !isRecord(change)) throw invalidInput(section)
    }
    await dispatch(saveSettings(patch))
    return { output: JSON.stringify(getLocalSettings()) }
  }
}
