/*
 * Loads a stored document by its id and prints a fiscal sheet, a coupon or both, or shows the
 * coupon on the screen. printDocument settles which papers come out; printCoupon takes its content
 * from buildDocumentPrintout, which loads the record again and picks the layout by status.
 * printDocumentSafely runs the same path and turns a rejection into a message. A set of ids at
 * module level holds back repeated sheets of a return across calls.
 */
import { showFastMessage } from '@/core/notice/showFastMessage'
import type { AppState, AppThunk } from '@/core/store'
import type { PrintContent } from '@/device/print/PrintBuilder'
import { printContent } from '@/device/print/printContent'
import { showScreenPrint } from '@/device/print/showScreenPrint'
import { hasDanfe, isDanfePrinted, printDanfe } from '@/fiscal/danfe'
import { toError } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import type { DocumentRecord } from '@/type/database'
import { buildActiveDocument } from './activeDocument'
import { buildCancelledDocument } from './cancelledDocument'
import { DOCUMENT_NOT_FOUND, loadDocument, loadDocumentContext } from './documentContext'

/** The time within which the fiscal sheet of a return is not printed again. */
const DANFE_PAUSE_MS = 15_000
const returnsWithDanfe = new Set<string>()

/** The printout of a stored document, for the configured printer, the screen or an e-mail. */
export async function buildDocumentPrintout(
  state: Pick<AppState, 'HelperSettings'>,
  iddocument: string,
  modelOverride?: string,
): Promise<PrintContent | null> {
  const document = await loadDocument(iddocument)
  if (document.status !== 'active' && document.status !== 'cancelled') return null
  const context = await loadDocumentContext(state, document, modelOverride)
  return document.status === 'cancelled' ? buildCancelledDocument(context) : buildActiveDocument(context)
}

async function printReturnDanfe({ iddocument, sale_xml, sale_key }: DocumentRecord): Promise<void> {
  if (returnsWithDanfe.has(iddocument)) return
  // The id goes in before the first await, so a second call that comes while the sheet is still
  // printing already finds it and goes straight on to the coupon.
  returnsWithDanfe.add(iddocument)
  try {
    await printDanfe(sale_xml ?? '', sale_key ?? '')
  } finally {
    // The pause starts when the attempt ends, failed or not: a retry 5 seconds after a failure
    // skips the sheet and prints the coupon.
    setTimeout(() => returnsWithDanfe.delete(iddocument), DANFE_PAUSE_MS)
  }
}

/** Prints a document, or shows it. Throws when the printer fails. */
export function printDocument(iddocument: string, copies = 1): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const { fiscal } = getState().HelperSettings
    const document = await loadDocument(iddocument)
    const printsDanfe = isDanfePrinted({ fiscal }) && hasDanfe(document)
    // For a return the sheet comes in addition to the coupon; for other operations it replaces the
    // coupon, and copies has no effect.
    if (printsDanfe && document.operation !== 'sale-return') {
      await printDanfe(document.sale_xml ?? '', document.sale_key ?? '')
    } else {
      if (printsDanfe) await printReturnDanfe(document)
      await dispatch(printCoupon(document, copies))
    }
  }
}

function printCoupon(document: DocumentRecord, copies: number): AppThunk<Promise<void>> {
  return async (dispatch, getState) => {
    const content = await buildDocumentPrintout(getState(), document.iddocument)
    // A status other than active or cancelled gives null, and the call then ends without paper or
    // error.
    if (!content) return
    // The screen shows the content once whatever copies says. On paper the copies run one after
    // another, and a failure stops the rest.
    if (getState().HelperSettings.printer.model === 'screen') dispatch(showScreenPrint(content, document))
    else for (let copy = 0; copy < copies; copy += 1) await printContent(getState(), dispatch, content)
  }
}

/** Prints a document again, or its cancellation: a failure is told and reported, never thrown. */
export function printDocumentSafely(iddocument: string): AppThunk<Promise<void>> {
  return async dispatch => {
    try {
      await dispatch(printDocument(iddocument))
    } catch (error) {
      const { message, stack } = toError(error)
      // A missing document is told apart by its message text, so loadDocument must throw exactly
      // this constant; it is shown to the user but not reported.
      if (message === DOCUMENT_NOT_FOUND) {
        showFastMessage(DOCUMENT_NOT_FOUND, 'danger')
        return
      }
      reportError('high', 'terminal-printer', message, { stacktrace: stack })
      showFastMessage('Não foi possível imprimir o documento. Reimprima pelo menu de documentos.', 'danger')
    }
  }
}
