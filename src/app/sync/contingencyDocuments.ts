import type { AppState } from '@/core'

/** Contingency documents whose number agrees with their access key start waiting for the Portal. */
export async function promoteContingencyDocuments(): Promise<void> {
  throw new Error('promoteContingencyDocuments: not built yet')
}

/** Mends contingency documents whose number disagrees with their access key; answers how many there were. */
export async function realignContingencyDocuments(_getState: () => AppState): Promise<number> {
  throw new Error('realignContingencyDocuments: not built yet')
}
