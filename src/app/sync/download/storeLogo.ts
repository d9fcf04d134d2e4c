import { storage } from '@/core/storage'
import type { SettingsPatch } from '@/type/HelperSettings'

/** Settings as the Portal sends them: with the store's logo and its fiscal certificate beside the rest. */
export type PortalSettings = SettingsPatch & { logo?: object | null }

/**
 * Keeps the store's logo out of settings that came from the Portal, and answers what is left. The certificate and its
 * password are dropped: nothing here reads them, so whoever takes the computer away must not find them either.
 */
export function storeLogo({ logo, ...settings }: PortalSettings): SettingsPatch {
  const { certificateContent, certificatePemContent, certificatePassword, ...fiscal } = settings.fiscal ?? {}
  if (logo) storage.setItem('logo', JSON.stringify(logo))
  else storage.removeItem('logo')
  return { ...settings, fiscal }
}
