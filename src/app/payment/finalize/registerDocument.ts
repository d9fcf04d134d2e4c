/*
 * Has a stored document transmitted and writes the outcome back to its row, along with the sale's
 * cash refunds. A document that already has a number passes through unchanged. A failed
 * transmission is logged, reported and thrown on as UnnumberedDocumentError, which carries the
 * document as it was stored. The row must exist beforehand, since the outcome is written as an
 * update.
 */
import { buildSaleCashRefunds } from '@/cashier/books/settleCashRefunds'
import type { AppThunk } from '@/core/store'
import type { WrittenDocument } from '@/fiscal/fiscalNumbering'
import { transmitFiscalDocument } from '@/fiscal/transmitFiscalDocument'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { writeLocalLog } from '@/helper/Function/report/writeLocalLog'
import { type DocumentRecord, SYNCHRONIZATION_WAITING } from '@/type/database'
import { elapsedSince, serializeTransmissionTiming } from './transmissionTiming'

/** The document is stored but got no number: there is no sale. */
export class UnnumberedDocumentError extends Error {
  override name = 'UnnumberedDocumentError'

  constructor(
    readonly document: DocumentRecord,
    override readonly cause: unknown,
  ) {
    super(getErrorMessage(cause))
  }
}

/** Has the stored document numbered where the tax authority asks for it, and answers it as it then is. */
export function registerDocument(written: WrittenDocument, startedAt: number): AppThunk<Promise<DocumentRecord>> {
  return async (dispatch, getState) => {
    const { document } = written
    if (document.document_number) return document
    const { iddocument, created: finalizedAt } = document
    // Taken before the transmission starts: saveMs ends here, while totalMs counts from the same
    // start and includes the transmission.
    const saveMs = elapsedSince(startedAt)
    const { updateData, timing } = await transmitFiscalDocument(getState(), dispatch, iddocument, written).catch(
      error => {
        writeLocalLog(
          'finalizeSalePortal',
          null,
          `Falha no transmitDocumentPortal (${iddocument}):\n${getErrorMessage(error)}`,
        )
        reportError('high', 'portal-transmitter', getErrorMessage(error))
        throw new UnnumberedDocumentError(document, error)
      },
    )
    const totalMs = elapsedSince(startedAt)
    const transmission_timing = serializeTransmissionTiming({ ...timing, finalizedAt, saveMs, totalMs })
    // The order matters: a synchronization state in updateData wins over the waiting one, and the
    // timing is set last.
    const registration = { synchronization: SYNCHRONIZATION_WAITING, ...updateData, transmission_timing }
    const registered = { ...document, ...registration }
    // Built from the merged record, so the refunds see what the transmission brought.
    const refunds = await buildSaleCashRefunds(getState(), getState().SceneSale, registered)
    // Both writes succeed or neither does, so the document is never marked as registered without
    // its refunds.
    await db.transaction('rw', db.document, db.cashiercontrolmovement, async () => {
      await db.document.update(iddocument, registration)
      await db.cashiercontrolmovement.bulkPut(refunds)
    })
    return registered
  }
}
