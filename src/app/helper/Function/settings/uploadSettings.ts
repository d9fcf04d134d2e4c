import type { AppThunk } from '@/core/store'
import { server } from '@/sync/client/PortalClient'

/** Sends the settings to the Portal, secrets included: the one place where they leave the terminal. */
export function uploadSettings(): AppThunk<void> {
  return (_dispatch, getState) => {
    void server.post('/device/settings', { settings: JSON.stringify(getState().HelperSettings) })
  }
}
