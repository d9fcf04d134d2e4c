import type { AppThunk } from '@/core'

/** What goes to the Portal while nobody is logged in: cashiers, documents and their news. */
export function synchronizePendingDocuments(): AppThunk<Promise<{ completed: boolean }>> {
  throw new Error('synchronizePendingDocuments: not built yet')
}
