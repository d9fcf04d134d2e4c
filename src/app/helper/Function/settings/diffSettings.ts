import { isRecord } from '@/helper/Function/json'
import type { StoredSettings } from '@/type/HelperSettings'
import { MERGED_SECTIONS } from './mergeSettings'

const isMerged = (section: string) => MERGED_SECTIONS.some(name => name === section)

/** The keys of `edited` whose value is another than in `initial`. A key that was taken out is no change. */
export function diffSettingsSection(edited: unknown, initial: unknown): Record<string, unknown> {
  const before = isRecord(initial) ? initial : {}
  const entries = Object.entries(isRecord(edited) ? edited : {})
  return Object.fromEntries(entries.filter(([key, value]) => JSON.stringify(value) !== JSON.stringify(before[key])))
}

/** The patch that holds what was edited and nothing else. Sections that a patch replaces whole are in it whole. */
export function diffSettings(edited: StoredSettings, initial: StoredSettings): StoredSettings {
  const before: Record<string, unknown> = initial
  const changes = Object.entries(diffSettingsSection(edited, initial)).flatMap(([section, values]) => {
    if (!isMerged(section)) return [[section, values]]
    const changed = diffSettingsSection(values, before[section])
    return Object.keys(changed).length > 0 ? [[section, changed]] : []
  })
  return Object.fromEntries(changes)
}

/** What a patch changes: "printer.columns" for a key, "reseller" for a section that goes whole. */
export function listSettingsKeys(patch: StoredSettings): string[] {
  return Object.entries(patch).flatMap(([section, values]) =>
    isMerged(section) ? Object.keys(values ?? {}).map(key => `${section}.${key}`) : [section],
  )
}

/** The patch without these keys and sections, named as `listSettingsKeys` names them. */
export function omitSettingsKeys(patch: StoredSettings, names: readonly string[]): StoredSettings {
  const sections = Object.entries(patch).filter(([section]) => !names.includes(section))
  return Object.fromEntries(
    sections.map(([section, values]) => {
      if (!isRecord(values)) return [section, values]
      const kept = Object.entries(values).filter(([key]) => !names.includes(`${section}.${key}`))
      return [section, Object.fromEntries(kept)]
    }),
  )
}
