import type { AppThunk } from '@/core'
import { isDocumentRegistered, issueInContingency } from '@/fiscal'
import { db } from '@/helper/Database'
import { getErrorMessage, reportCaughtError, trustedNow } from '@/helper/Function'
import { SYNCHRONIZATION_HELD, SYNCHRONIZATION_WAITING } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import { deleteDocumentWithLines } from '../deleteDocumentWithLines'

type Attempt = Pick<SceneSaleState, 'saleAttemptId'>

/** The document that an interrupted finalization of this sale stored and never had numbered. */
export async function findFirstTry({ saleAttemptId }: Attempt): Promise<string | undefined> {
  if (!saleAttemptId) return undefined
  const document = await db.document
    .where('synchronization')
    .equals(SYNCHRONIZATION_HELD)
    .filter(
      (held): boolean =>
        held.operation === 'sale' && held.sale_attempt_id === saleAttemptId && !isDocumentRegistered(held),
    )
    .first()
  return document?.iddocument
}

/** A sale that is cancelled leaves no such document behind: the cashier's balance would count its money. */
export function withdrawFirstTry(): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    try {
      const iddocument = await findFirstTry(getState().SceneSale)
      if (!iddocument) return
      if (await hasFiscalNumber(iddocument)) await dispatch(cancelNumberedTry(iddocument))
      else await deleteDocumentWithLines(iddocument)
    } catch (error) {
      const message = `Registro sem numeração de venda cancelada não excluído: ${getErrorMessage(error)}`
      reportCaughtError('medium', 'terminal-database', message, error)
    }
  }
}

/** A number was reserved, and with it the document was on its way to the tax office when the power went. */
async function hasFiscalNumber(iddocument: string): Promise<boolean> {
  return (await db.fiscalreservation.get(`document:${iddocument}`)) !== undefined
}

/** The Portal may have authorized what it could not answer any more: it hears of the number, and that it is cancelled. */
function cancelNumberedTry(iddocument: string): AppThunk<Promise<void>> {
  return async dispatch => {
    const numbering = await dispatch(issueInContingency(iddocument))
    await db.document.update(iddocument, {
      ...numbering,
      status: 'cancelled',
      cancelled: trustedNow().toISOString(),
      synchronization: SYNCHRONIZATION_WAITING,
    })
  }
}
