/*
 * Looks up one setting by its dotted key, such as `general.theme`, giving undefined where the
 * section is no record.
 */
import { isRecord } from '@/helper/Function/json'
import type { SettingsKey, StoredSettings } from '@/type/HelperSettings'

export function readSetting(settings: StoredSettings, key: SettingsKey): unknown {
  const [section = '', name = ''] = key.split('.')
  const sections: Record<string, unknown> = settings
  const values = sections[section]
  return isRecord(values) ? values[name] : undefined
}
