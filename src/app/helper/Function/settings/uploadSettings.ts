import { storage } from '@/core/storage'
import type { AppThunk } from '@/core/store'
import { getErrorMessage } from '@/helper/Function/errors'
import { parseJson } from '@/helper/Function/json'
import { getHttpStatus } from '@/sync/client/getHttpStatus'
import { server } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'

const UNSENT_KEY = 'unsentSettings'

/** All names noted in this run, also those that were sent since: a download looks for what came while it waited. */
export const notedSettingsKeys: string[] = []

/** The names of the settings that were changed here and have not reached the Portal. A download leaves them alone. */
export function getUnsentSettingsKeys(): string[] {
  return parseJson<{ names?: string[] }>(storage.getItem(UNSENT_KEY))?.names ?? []
}

export function noteUnsentSettingsKeys(added: readonly string[]): void {
  if (added.length === 0) return
  notedSettingsKeys.push(...added)
  const names = [...new Set([...getUnsentSettingsKeys(), ...added])]
  // The id makes every note another text, also when the same key is changed again during an upload.
  storage.setItem(UNSENT_KEY, JSON.stringify({ id: crypto.randomUUID(), names }))
}

/**
 * Sends the settings to the Portal, secrets included: the one place where they leave the terminal. Never fails: what
 * did not arrive stays noted, and the next synchronization sends it.
 */
export function uploadSettings(): AppThunk<Promise<void>> {
  return async (_dispatch, getState) => {
    const note = storage.getItem(UNSENT_KEY)
    const settings = JSON.stringify(getState().HelperSettings)
    try {
      // An older upload that is still being tried would put its settings over these.
      requireAnswer(await server.post('/device/settings', { settings }, { abortOnRepeat: true }))
    } catch (error) {
      // The message only: the error carries the request, and with it the secrets.
      console.error('As configurações não foram enviadas ao Portal:', getErrorMessage(error))
      const status = getHttpStatus(error) ?? 0
      const isRefused = status >= 400 && status < 500
      if (!isRefused) return
    }
    if (storage.getItem(UNSENT_KEY) === note) storage.removeItem(UNSENT_KEY)
  }
}
