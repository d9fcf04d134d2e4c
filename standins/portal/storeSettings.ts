import { createHash } from 'node:crypto'
import { DEMO_SETTINGS } from './demo/settings'
import type { Row } from './tables'

export type Settings = Record<string, Row>

/** A terminal's own bookkeeping; sent back, it would undo its identity and its markers. */
const NEVER_RETURNED = ['system', 'server', 'synchronization']

/** What a terminal alone knows of a marketplace; sent back, it would switch it off or bring back used tokens. */
const KEPT_BY_TERMINAL = {
  ifood: [
    'active',
    'authorizationCode',
    'authorizationCodeVerifier',
    'accessToken',
    'accessTokenValidity',
    'refreshToken',
    'authorizationExpired',
    'lastSynchronization',
  ],
  food99: ['active', 'lastSynchronization'],
}

/** What only the back office decides, whatever a terminal uploads: grants, secrets, and switches the terminal forgets. */
const DECIDED_HERE: Record<string, readonly string[]> = {
  cashier: ['active'],
  waitsale: ['active'],
  ifood: [
    'activePortal',
    'operationType',
    'clientId',
    'clientSecret',
    'merchantId',
    'paymentMethodReference',
    'idproductDefault',
  ],
  food99: ['activePortal', 'autoConfirm', 'paymentMethodReference', 'idproductDefault'],
  presale: ['sharedAutonumber'],
  printer: ['withdrawalPasswordEnabled'],
  fiscal: ['certificateContent', 'certificatePemContent', 'certificatePassword'],
}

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
    /** A terminal's upload replaces its own settings, but for what is decided here. */
    upload(iddevice: string, uploaded: Record<string, unknown>) {
      const kept = mergeSections({}, uploaded)
      for (const section of NEVER_RETURNED) delete kept[section]
      for (const [section, keys] of Object.entries(KEPT_BY_TERMINAL))
        for (const key of keys) delete kept[section]?.[key]
      uploads.set(iddevice, kept)

      const own = { ...kept }
      for (const [section, keys] of Object.entries(DECIDED_HERE)) {
        const decided = Object.entries(ofDevice.get(iddevice)?.[section] ?? {}).filter(([key]) => keys.includes(key))
        const others = Object.entries(kept[section] ?? {}).filter(([key]) => !keys.includes(key))
        own[section] = Object.fromEntries([...others, ...decided])
      }
      ofDevice.set(iddevice, own)
    },
    /** What a terminal gets, and the tag that changes with it. */
    of(iddevice: string): { settings: Settings; etag: string } {
      const settings = mergeSections(store, ofDevice.get(iddevice) ?? {})
      const digest = createHash('sha256').update(JSON.stringify(settings)).digest('hex')
      return { settings, etag: `"${digest.slice(0, 32)}"` }
    },
    /** The terminals' own settings, to be kept and put back. */
    saveDevices: () => ({ ofDevice: [...ofDevice], uploads: [...uploads] }),
    loadDevices(saved: { ofDevice: [string, Settings][]; uploads: [string, Settings][] }) {
      ofDevice = new Map(saved.ofDevice)
      uploads = new Map(saved.uploads)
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
