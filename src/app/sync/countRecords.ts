/*
 * Counts rows of the local database for the synchronizer's state. The count functions return
 * thunks built by storeTotal, which run their query when dispatched and store the number under one
 * key. countPendingSales stands apart: it touches no state and hands its number to the caller.
 */
import { HelperSynchronizer } from '@/core/slices/HelperSynchronizer'
import type { AppThunk } from '@/core/store'
import { db } from '@/helper/Database/database'
import { FISCAL_OPERATIONS, promoteContingencyDocuments } from '@/sync/upload/contingencyDocuments'
import { SYNCHRONIZATION_WAITING } from '@/type/database'

type Total =
  'documentTotal' | 'documentTriggerTotal' | 'paymentMethodTotal' | 'productTotal' | 'promotionTotal' | 'userTotal'

/**
 * The count comes as a function, so the query starts at dispatch and not when the thunk is made.
 * If it fails, the promise rejects and the stored total stays as it was.
 */
function storeTotal(total: Total, count: () => PromiseLike<number>): AppThunk<Promise<void>> {
  return async dispatch => {
    dispatch(HelperSynchronizer.updateReducer({ [total]: await count() }))
  }
}

/** Documents waiting for the Portal. */
export function countPendingDocuments(): AppThunk<Promise<void>> {
  // Takes waiting documents of whatever status and operation, so this total can exceed
  // countPendingSales.
  return storeTotal('documentTotal', () => db.document.where('synchronization').equals(SYNCHRONIZATION_WAITING).count())
}

export function countActiveDocumentTriggers(): AppThunk<Promise<void>> {
  return storeTotal('documentTriggerTotal', () => db.documenttrigger.where('status').equals('active').count())
}

export function countPaymentMethods(): AppThunk<Promise<void>> {
  return storeTotal('paymentMethodTotal', () => db.paymentmethod.count())
}

export function countProducts(): AppThunk<Promise<void>> {
  return storeTotal('productTotal', () => db.product.count())
}

export function countActivePromotions(): AppThunk<Promise<void>> {
  return storeTotal('promotionTotal', () => db.promotion.where('status').equals('active').count())
}

/** Users who are not administrators. */
export function countUsers(): AppThunk<Promise<void>> {
  // The condition is tested row by row; a user without a usertype is counted too.
  return storeTotal('userTotal', () => db.user.filter(user => user.usertype !== 'administrator').count())
}

/** Sales and returns that the Portal does not have yet, asked before the cashier closes. */
export async function countPendingSales(): Promise<number> {
  // Comes before the count so that documents it sets waiting are included. If it throws, the
  // caller gets no number at all.
  await promoteContingencyDocuments()
  return db.document
    .where('synchronization')
    .equals(SYNCHRONIZATION_WAITING)
    .filter(({ status, operation }) => status === 'active' && FISCAL_OPERATIONS.includes(operation))
    .count()
}
