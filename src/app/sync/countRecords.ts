import type { AppThunk } from '@/core'

type Counter = () => AppThunk<Promise<void>>

const notBuilt: Counter = () => {
  throw new Error('countRecords: not built yet')
}

/** Documents waiting for the Portal. */
export const countPendingDocuments = notBuilt
export const countActiveDocumentTriggers = notBuilt
export const countPaymentMethods = notBuilt
export const countProducts = notBuilt
export const countActivePromotions = notBuilt
/** Users who are not administrators. */
export const countUsers = notBuilt

/** Sales and returns that the Portal does not have yet, asked before the cashier closes. */
export async function countPendingSales(): Promise<number> {
  throw new Error('countPendingSales: not built yet')
}
