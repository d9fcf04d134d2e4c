import { isDocumentRegistered } from '@/fiscal'
import { db } from '@/helper/Database'
import { getErrorMessage, reportCaughtError } from '@/helper/Function'
import { SYNCHRONIZATION_HELD } from '@/type/database'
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

/** A sale that is cancelled leaves no such document: the cashier's balance would count its money. */
export async function deleteFirstTry(attempt: Attempt): Promise<void> {
  try {
    const iddocument = await findFirstTry(attempt)
    if (iddocument) await deleteDocumentWithLines(iddocument)
  } catch (error) {
    const message = `Registro sem numeração de venda cancelada não excluído: ${getErrorMessage(error)}`
    reportCaughtError('medium', 'terminal-database', message, error)
  }
}
