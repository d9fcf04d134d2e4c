import { gcm } from '@noble/ciphers/aes.js'
import { bytesToHex, bytesToUtf8, hexToBytes, randomBytes, utf8ToBytes } from '@noble/ciphers/utils.js'
import { getSecretKey } from '@/core/getSecretKey'
import { SECRET_SETTINGS, type SettingsKey, type SettingsSection } from '@/type/HelperSettings'

/**
 * The secrets among the settings are encrypted wherever settings are stored. Whoever stands behind the page hands over
 * the key and keeps it apart from the data, so that the mirror file opens after the storage was lost.
 */

const MARK = 'protected:'
const NONCE_BYTES = 12

const cipher = (nonce: Uint8Array) => gcm(hexToBytes(getSecretKey()), nonce)

function protect(value: unknown): unknown {
  if (!value) return value
  const nonce = randomBytes(NONCE_BYTES)
  return MARK + bytesToHex(nonce) + bytesToHex(cipher(nonce).encrypt(utf8ToBytes(String(value))))
}

/** Null when the key is not the one it was protected with: the secret is lost, the other settings are not. */
function reveal(value: unknown): unknown {
  if (typeof value !== 'string' || !value.startsWith(MARK)) return value
  try {
    const bytes = hexToBytes(value.slice(MARK.length))
    return bytesToUtf8(cipher(bytes.subarray(0, NONCE_BYTES)).decrypt(bytes.subarray(NONCE_BYTES)))
  } catch {
    return null
  }
}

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
