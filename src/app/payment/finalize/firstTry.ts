import type { AppThunk } from '@/core/store'
import { issueInContingency } from '@/fiscal/issueInContingency'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { deleteDocumentWithLines } from '@/helper/Database/deleteDocumentWithLines'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { sumBy } from '@/helper/Function/lists'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { getDocumentGroup } from '@/payment/records/documentGroup'
import { deleteServiceReceipt } from '@/payment/records/serviceReceipt'
import { toCents } from '@/sale/totals/splitCents'
import { type DocumentRecord, SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import { withdrawFromPortal } from './withdrawFromPortal'

type Attempt = Pick<SceneSaleState, 'saleAttemptId'>

/** Whether this attempt to sell has stored any document: at a press before this one, or before the power went. */
export async function hasEarlierTry({ saleAttemptId }: Attempt): Promise<boolean> {
  if (!saleAttemptId) return false
  const count = () => db.document.where('sale_attempt_id').equals(saleAttemptId).count()
  return (await readUntilChanged('triesOfSale', ['document'], count, saleAttemptId)) > 0
}

/** The document that an interrupted finalization of this sale or return stored and never had numbered. */
export async function findFirstTry({ saleAttemptId }: Attempt): Promise<DocumentRecord | undefined> {
  if (!saleAttemptId) return undefined
  return db.document
    .where('synchronization')
    .equals(SYNCHRONIZATION_HELD)
    .filter((held): boolean => held.sale_attempt_id === saleAttemptId && !isDocumentRegistered(held))
    .first()
}

/**
 * Whether the sale goes on under the identity and number of its first try. The tax office may have authorized that one as
 * it was: a sale of another amount gets a document of its own.
 */
export function reuseFirstTry(firstTry: DocumentRecord): AppThunk<Promise<boolean>> {
  return async (dispatch, getState) => {
    const documents = await getDocumentGroup(firstTry)
    const isSameAmount =
      sumBy(documents, one => toCents(one.total_document)) === toCents(getState().SceneSale.totalFinal)
    if (isSameAmount || !(await hasFiscalNumber(firstTry))) return true
    try {
      await dispatch(cancelNumberedTry(firstTry))
      return false
    } catch (error) {
      reportCaughtError(
        'high',
        'terminal-database',
        `Primeira tentativa não cancelada: ${getErrorMessage(error)}`,
        error,
      )
      return true
    }
  }
}

/** A sale that is cancelled leaves no such document behind: the cashier's balance would count its money. */
export function withdrawFirstTry(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      const firstTry = await findFirstTry(getState().SceneSale)
      if (!firstTry) return
      // A 99Food order is billed again under the same identity and number.
      if (!getState().SceneSale.food99Order && (await hasFiscalNumber(firstTry))) {
        await dispatch(cancelNumberedTry(firstTry))
        return
      }
      await deleteServiceReceipt(firstTry.iddocument)
      await deleteDocumentWithLines(firstTry.iddocument)
      void dispatch(withdrawFromPortal(firstTry.iddocument))
    } catch (error) {
      const message = `Registro sem numeração de venda cancelada não excluído: ${getErrorMessage(error)}`
      reportCaughtError('medium', 'terminal-database', message, error)
    }
  }
}

/** A number was reserved: the document may have been on its way to the tax office when the power went. */
async function hasFiscalNumber({ iddocument }: DocumentRecord): Promise<boolean> {
  return (await db.fiscalreservation.get(`document:${iddocument}`)) !== undefined
}

/** The Portal may have authorized what it could not answer any more: it hears of the number, and that it is cancelled. */
function cancelNumberedTry({ iddocument }: DocumentRecord): AppThunk<Promise<void>> {
  return async dispatch => {
    const numbering = await dispatch(issueInContingency(iddocument))
    const withdrawal = {
      ...numbering,
      status: 'cancelled',
      cancelled: trustedNow().toISOString(),
      synchronization: SYNCHRONIZATION_WAITING,
      // The attempt and its payments are those of the sale on screen.
      sale_attempt_id: null,
    } as const
    await runCriticalWrite(() =>
      db.transaction('rw', db.document, db.documentproduct, db.documentpayment, async () => {
        await deleteServiceReceipt(iddocument)
        await db.document.update(iddocument, withdrawal)
        await db.documentpayment.where({ iddocument }).delete()
      }),
    )
  }
}
