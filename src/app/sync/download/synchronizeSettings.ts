import type { AppThunk } from '@/core/store'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { omitSettingsKeys } from '@/helper/Function/settings/diffSettings'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import { getUnsentSettingsKeys, notedSettingsKeys, uploadSettings } from '@/helper/Function/settings/uploadSettings'
import { type PortalResponse, server } from '@/sync/client/PortalClient'
import { INCOMPLETE_ANSWER, requireAnswer } from '@/sync/client/requireAnswer'
import { logLines, type SynchronizationStep, startStep } from '@/sync/runStep'
import { reconcileSettings } from './reconcileSettings'
import { syncScreenSaverImages } from './screenSaverImages'
import { type PortalSettings, storeLogo } from './storeLogo'

const NOT_MODIFIED = 304

export function settingsStep(): SynchronizationStep {
  return { busyFlag: 'synchronizingSettings', log: logLines('configurações'), work: downloadSettings }
}

/** Fetches the terminal's settings as edited in the back office, when they changed. */
export function synchronizeSettings(): AppThunk<Promise<true | undefined>> {
  return startStep(settingsStep())
}

function downloadSettings(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const unsentBefore = getUnsentSettingsKeys()
    const notedBefore = notedSettingsKeys.length
    const response = await requestSettings(getState().HelperSettings.synchronization.settingsEtag)
    if (response.status === NOT_MODIFIED) {
      writeNativeLog('Configurações sem alterações desde a última sincronização')
    } else {
      const received = storeLogo(requireSettings(requireAnswer(response).data.settings))
      // The next fiscal numbers may rise at any moment: compared and saved without a pause.
      const reconciled = reconcileSettings(received, getState().HelperSettings)
      // What the operator changed here is newer than what the Portal knew when it answered, though it may have it by now.
      const settings = omitSettingsKeys(reconciled, [...unsentBefore, ...notedSettingsKeys.slice(notedBefore)])
      // Saved together: with the tag alone, the Portal would never send these settings again.
      const settingsEtag = String(response.headers.etag ?? '') || null
      await dispatch(saveSettings({ ...settings, synchronization: { ...settings.synchronization, settingsEtag } }))
    }
    if (getUnsentSettingsKeys().length > 0) await dispatch(uploadSettings())
    void dispatch(syncScreenSaverImages())
  }
}

/** A list is the Portal's word for "no settings": taken as settings, it would withdraw every grant and the logo. */
function requireSettings(settings: unknown): PortalSettings {
  if (typeof settings !== 'object' || settings === null || Array.isArray(settings)) throw new Error(INCOMPLETE_ANSWER)
  return settings
}

async function requestSettings(etag: string | null): Promise<PortalResponse<{ settings?: unknown }>> {
  const answer = await server.get<{ settings?: unknown }>(
    '/settings',
    {},
    {
      headers: etag ? { 'If-None-Match': etag } : {},
      validateStatus: status => (status >= 200 && status < 300) || status === NOT_MODIFIED,
    },
  )
  if (answer === true) throw new Error(INCOMPLETE_ANSWER)
  return answer
}
