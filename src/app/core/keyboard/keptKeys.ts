import type { AppState } from '@/core/store'

/** The keys that wait for the sale's command, found by the function that reads the store's state. */
export const keptKeys = new WeakMap<() => AppState, KeyboardEvent[]>()
