/** When each table was last downloaded or uploaded whole. */
export const SYNCHRONIZATION_MARKER_KEYS = [
  'categorySynchronizedAt',
  'productSynchronizedAt',
  'productCodeSynchronizedAt',
  'priceListProductSynchronizedAt',
  'deletedSynchronizedAt',
  'paymentMethodSynchronizedAt',
  'promotionSynchronizedAt',
  'documentTriggerSynchronizedAt',
  'uselessNumberSynchronizedAt',
  'userSynchronizedAt',
] as const

export type SynchronizationMarkerKey = (typeof SYNCHRONIZATION_MARKER_KEYS)[number]

/** The patch of `synchronization` that makes the next pass transfer these tables from the beginning. */
export function resetSynchronizationMarkers(keys: readonly SynchronizationMarkerKey[] = SYNCHRONIZATION_MARKER_KEYS): {
  [Key in SynchronizationMarkerKey]?: null
} {
  return Object.fromEntries(keys.map(key => [key, null]))
}
