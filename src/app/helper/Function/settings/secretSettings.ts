import { protectText, revealText } from '@/helper/Function/protectText'
import { SECRET_SETTINGS, type SettingsKey, type SettingsSection } from '@/type/HelperSettings'

/**
 * The secrets among the settings are encrypted wherever settings are stored. The key lies apart from the data, so that
 * the mirror file opens after the storage was lost.
 */

const protect = (value: unknown) => (value ? protectText(String(value)) : value)

/** With another key than the one it was encrypted with, a secret is lost, and the other settings are not. */
const reveal = (value: unknown) => (typeof value === 'string' ? revealText(value) : value)

type Sections = { readonly [Section in SettingsSection]?: object | null }

/** A copy of the settings with every secret changed; the rest is shared with the original. */
export function changeSecrets<Settings extends Sections>(
  settings: Settings,
  change: (secret: unknown, key: SettingsKey) => unknown,
): Settings {
  const changed: Record<string, object | null | undefined> = { ...settings }
  for (const [name, keys] of Object.entries(SECRET_SETTINGS)) {
    const section = changed[name]
    if (!section) continue
    const secrets = Object.entries(section).filter(([key]) => (keys as readonly string[]).includes(key))
    changed[name] = {
      ...section,
      ...Object.fromEntries(secrets.map(([key, value]) => [key, change(value, `${name}.${key}` as SettingsKey)])),
    }
  }
  return changed as Settings
}

export function protectSecrets<Settings extends Sections>(settings: Settings): Settings {
  return changeSecrets(settings, protect)
}

export function revealSecrets<Settings extends Sections>(settings: Settings): Settings {
  return changeSecrets(settings, reveal)
}
