import type { SceneSaleState } from '@/type/SceneSale'

/** The sale as JSON text for storage, logs and reports: without the digests of passwords and badges. */
export function serializeSale(_sale: SceneSaleState, _indent?: number): string {
  throw new Error('serializeSale is not filled in yet')
}
