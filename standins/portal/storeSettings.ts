import { createHash } from 'node:crypto'
import { DEMO_SETTINGS } from './demo/settings'
import type { Row } from './tables'

export type Settings = Record<string, Row>

/** A terminal's own bookkeeping; sent back, it would undo its identity and its markers. */
const NEVER_RETURNED = ['system', 'server', 'synchronization']

/** What only the back office grants, whatever a terminal uploads. */
const GRANTS = [
  ['cashier', 'active'],
  ['waitsale', 'active'],
  ['ifood', 'activePortal'],
  ['food99', 'activePortal'],
] as const

/** The settings as the back office keeps them: those of the store, and over them each terminal's own. */
export function createStoreSettings() {
  let store: Settings = structuredClone(DEMO_SETTINGS)
  let ofDevice = new Map<string, Settings>()
  let uploads = new Map<string, Settings>()

  return {
    reset() {
      store = structuredClone(DEMO_SETTINGS)
      ofDevice = new Map()
      uploads = new Map()
    },
    /** A change made in the back office, for one terminal or for all. */
    patch(patch: Record<string, unknown>, iddevice?: string) {
      if (!iddevice) store = mergeSections(store, patch)
      for (const [id, own] of ofDevice) {
        if (!iddevice || id === iddevice) ofDevice.set(id, mergeSections(own, patch))
      }
      if (iddevice && !ofDevice.has(iddevice)) ofDevice.set(iddevice, mergeSections({}, patch))
    },
    /** A terminal's upload replaces its own settings, the grants excepted. */
    upload(iddevice: string, uploaded: Record<string, unknown>) {
      const kept = mergeSections({}, uploaded)
      for (const section of NEVER_RETURNED) delete kept[section]
      uploads.set(iddevice, { ...kept })
      for (const [section, key] of GRANTS) {
        const { [key]: _granted, ...rest } = kept[section] ?? {}
        kept[section] = { ...rest, ...pickKey(ofDevice.get(iddevice)?.[section], key) }
      }
      ofDevice.set(iddevice, kept)
    },
    /** What a terminal gets, and the tag that changes with it. */
    of(iddevice: string): { settings: Settings; etag: string } {
      const settings = mergeSections(store, ofDevice.get(iddevice) ?? {})
      const digest = createHash('sha256').update(JSON.stringify(settings)).digest('hex')
      return { settings, etag: `"${digest.slice(0, 32)}"` }
    },
    /** What a terminal uploaded last, for whoever takes its place. */
    uploadOf: (iddevice: string): Settings | undefined => uploads.get(iddevice),
  }
}

/** Section by section, key by key; a section of null goes. */
export function mergeSections(current: Settings, patch: Record<string, unknown>): Settings {
  const merged: Settings = { ...current }
  for (const [section, keys] of Object.entries(patch)) {
    if (keys === null) delete merged[section]
    else if (typeof keys === 'object') merged[section] = { ...current[section], ...keys }
  }
  return merged
}

function pickKey(section: Row | undefined, key: string): Row {
  return section && key in section ? { [key]: section[key] } : {}
}
