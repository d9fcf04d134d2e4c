/*
 * Prints a stored document and then the card receipts of its payments, unless the same document
 * was sent to the printer in the last ten seconds. The settings and the kind of document decide
 * how often this is repeated and in how many copies. Receipts are taken from the payments passed
 * in before anything is awaited, so a new sale on screen does not change them. Failures are
 * reported and shown to the operator here, and the returned promise still resolves.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppThunk } from '@/core/store'
import { printCardSlip } from '@/device/print/printCardSlip'
import { printDocument } from '@/device/printout/printDocument'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { writeNativeLog } from '@/helper/Function/nativeLog'
import { parsePositiveNumber } from '@/helper/Function/numbers'
import { reportCaughtError, reportError } from '@/helper/Function/report/reportError'
import type { DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import type { SalePayment } from '@/type/SalePayment'
import { RETURNTYPE_CASH } from '@/type/sale'

const REPEAT_MS = 10_000

/** When each document was last sent to the printer: finalization and print question may both ask for it. */
const lastPrints = new Map<string, number>()

/**
 * Answers and takes note in one go, with no await between: of two requests at the same moment, the
 * second already finds the first.
 */
function isRepeatedPrint(iddocument: string): boolean {
  // Not the time of day: a clock that is set back must not keep a coupon from printing.
  const now = Math.round(performance.now())
  // A document not yet noted counts as printed infinitely long ago, so it passes.
  const elapsed = now - (lastPrints.get(iddocument) ?? Number.NEGATIVE_INFINITY)
  if (elapsed < REPEAT_MS) {
    const text = `Impressão do documento já disparada há ${elapsed} ms; disparo repetido ignorado. iddocument: ${iddocument}`
    reportError('low', 'terminal-printer', text)
    return true
  }
  // Entries older than the window no longer decide anything; dropping them keeps the map from
  // growing all day.
  for (const [id, time] of lastPrints) if (now - time >= REPEAT_MS) lastPrints.delete(id)
  // Noted before printing starts, so an attempt that fails also holds off the next one for ten
  // seconds.
  lastPrints.set(iddocument, now)
  return false
}

/**
 * Prints the new document in its copies, each with the card receipts of these payments: the next sale may be on screen by
 * then.
 */
export function printDocumentOnFinalize(
  iddocument: string,
  payments: readonly SalePayment[] = [],
): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    if (isRepeatedPrint(iddocument)) return
    const settings = getState().HelperSettings
    // On a 'screen' printer the document is printed without card receipts.
    const receipts =
      settings.printer.model === 'screen'
        ? []
        : payments.flatMap(payment => listReceipts(payment, settings.tef.receiptsToPrint))
    try {
      const document = await db.document.get(iddocument)
      if (!document) {
        const notFound = 'Documento não encontrado para impressão.'
        reportError('medium', 'terminal-printer', `${notFound} iddocument: ${iddocument}`)
        writeNativeLog(notFound, 'ERROR')
        showFastMessage(notFound, 'danger')
        return
      }
      const copies = await countCopies(document, settings)
      // Each round waits for the document and then for each receipt, so that the papers of two
      // rounds do not mix. For a cash return with 2 copies, that is 2 copies and the receipts,
      // then the same again.
      for (let print = 0; print < countPrints(document, settings); print += 1) {
        await dispatch(printDocument(iddocument, copies))
        for (const receipt of receipts) await printCardSlip(getState(), dispatch, receipt)
      }
    } catch (error) {
      reportCaughtError('high', 'terminal-printer', getErrorMessage(error), error)
      writeNativeLog(`Falha ao imprimir o documento: ${getErrorMessage(error)}`, 'ERROR')
      showFastMessage('Não foi possível imprimir o documento. Reimprima pelo menu de documentos.', 'danger')
    }
  }
}

function countPrints({ operation, return_type }: DocumentRecord, { budget }: HelperSettings): number {
  // Without a positive number in the settings a budget is not printed at all, whereas the copies
  // below fall back to 1.
  if (operation === 'budget') return parsePositiveNumber(budget.printViasNumber) ?? 0
  // A cash return is signed: one for the customer, one for the drawer.
  return operation === 'sale-return' && return_type === RETURNTYPE_CASH ? 2 : 1
}

async function countCopies({ iddocument }: DocumentRecord, { printer, covenant }: HelperSettings): Promise<number> {
  const covenantCopies = parsePositiveNumber(covenant.salePrintCopies)
  // The payments are read only if the covenant has copies of its own. One covenant payment among
  // several is enough for them to apply.
  if (covenantCopies) {
    const payments = await db.documentpayment.where('iddocument').equals(iddocument).toArray()
    if (payments.some(payment => payment.paymentmethod_type === 'covenant')) return covenantCopies
  }
  return parsePositiveNumber(printer.salePrintCopies) ?? 1
}

function listReceipts(
  { customer_print, store_print }: SalePayment,
  wanted: HelperSettings['tef']['receiptsToPrint'],
): string[] {
  const receipts = [
    wanted === 'all' || wanted === 'customer' ? customer_print : null,
    wanted === 'all' || wanted === 'store' ? store_print : null,
  ]
  // Drops the receipts that are not wanted as well as those that are missing or empty, so no blank
  // slip is printed.
  return receipts.flatMap(receipt => receipt || [])
}
