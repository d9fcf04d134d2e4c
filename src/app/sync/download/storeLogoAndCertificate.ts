import type { SecretName } from '@shell/channels'
import { hasShell, requestShell } from '@/core/shell'
import { storage } from '@/core/storage'
import type { SettingsPatch } from '@/type/HelperSettings'

/** Settings as the Portal sends them: with the store's logo and its fiscal certificate beside the rest. */
export type PortalSettings = SettingsPatch & { logo?: object | null }

/**
 * Takes the store's logo and its fiscal certificate out of settings that came from the Portal and puts each where it
 * belongs; answers what is left. The certificate and its password never touch local storage, not for a moment: deleted
 * values stay readable in its files.
 */
export async function storeLogoAndCertificate({ logo, ...settings }: PortalSettings): Promise<SettingsPatch> {
  const { certificateContent, certificatePemContent, certificatePassword, ...fiscal } = settings.fiscal ?? {}
  const secrets: Record<SecretName, string | null | undefined> = {
    certificateContent,
    certificatePemContent,
    certificatePassword,
  }
  if (hasShell()) {
    for (const [name, value] of Object.entries(secrets)) {
      await requestShell('write_secret', { name: name as SecretName, value: value || null })
    }
  }
  if (logo) storage.setItem('logo', JSON.stringify(logo))
  else storage.removeItem('logo')
  return { ...settings, fiscal }
}
