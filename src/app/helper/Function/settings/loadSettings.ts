import type { AppThunk } from '@/core'
import type { StoredSettings } from '@/type/HelperSettings'
import { unbuilt } from '../unbuilt'

/** The stored settings, whose copy in `settings.json` is renewed on the way. */
export function readStoredSettings(): StoredSettings {
  return unbuilt('readStoredSettings')
}

/** Reads the settings at start; a terminal that lost its storage gets them back from `settings.json`. */
export function loadSettings(): AppThunk<Promise<void>> {
  return async () => unbuilt('loadSettings')
}
