import { SECRET_SETTINGS, type StoredSettings } from '@/type/HelperSettings'
import { getLocalSettings } from './getLocalSettings'

/** Shorter values would also hide parts of ordinary words. */
const MIN_SECRET_LENGTH = 6

/** The secrets as they may stand in a text: plain, within JSON, within an address. */
function listSecrets(settings: StoredSettings): string[] {
  const values = Object.entries(SECRET_SETTINGS).flatMap(([section, keys]) => {
    const values = (settings[section as keyof typeof SECRET_SETTINGS] ?? {}) as Record<string, unknown>
    return keys.map(key => values[key])
  })
  return values
    .filter(value => typeof value === 'string' && value.length >= MIN_SECRET_LENGTH)
    .flatMap(value => [String(value), JSON.stringify(value).slice(1, -1), encodeURIComponent(String(value))])
}

/** The text for a log or a report, each secret of the settings in it replaced by asterisks. */
export function hideSecrets(text: string): string {
  return listSecrets(getLocalSettings()).reduce((hidden, secret) => hidden.replaceAll(secret, '***'), text)
}
