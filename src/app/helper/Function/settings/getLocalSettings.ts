import { storage } from '@/core/storage'
import { parseJson } from '@/helper/Function/json'
import type { StoredSettings } from '@/type/HelperSettings'
import { revealSecrets } from './secretSettings'

export const SETTINGS_KEY = 'settings'

let lastRead: { text: string; settings: StoredSettings } = { text: '', settings: {} }

/** Settings from their stored text; empty when it is unreadable. */
export function parseStoredSettings(text: string | null): StoredSettings {
  const settings = parseJson<StoredSettings>(text)
  return settings && typeof settings === 'object' ? revealSecrets(settings) : {}
}

/**
 * The stored settings, for code outside the store. Key presses, sounds and every call to the Portal
 * read them, so the same text is parsed once; the result is shared and must not be changed.
 */
export function getLocalSettings(): StoredSettings {
  const text = storage.getItem(SETTINGS_KEY) ?? ''
  if (text !== lastRead.text) lastRead = { text, settings: parseStoredSettings(text) }
  return lastRead.settings
}
