import type { PortalState } from '../PortalState'

/** The number after the highest that a series has seen; never below the configured one. */
export function nextNumber(state: PortalState, model: string, series: number, configured: unknown): number {
  const seen = state.tables
    .list('fiscal')
    .filter(known => known.fiscalmodel === model && known.documentseries === series)
    .map(known => Number(known.documentnumber))
  return seen.reduce((next, number) => Math.max(next, number + 1), Number(configured) || 1)
}
