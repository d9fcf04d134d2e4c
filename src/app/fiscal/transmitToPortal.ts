import type { AppThunk } from '@/core/store'
import { isDocumentModel } from '@/fiscal/rules/documentModel'
import { getNfceQrContent } from '@/fiscal/rules/getNfceQrContent'
import { isSaleKeyConsistent, isValidDocumentSeries, isValidSaleKey } from '@/fiscal/rules/saleKey'
import { db } from '@/helper/Database/database'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { server } from '@/sync/client/PortalClient'
import type { DocumentRecord } from '@/type/database'
import {
  buildFiscalAccessKey,
  type FiscalData,
  type FiscalNumber,
  findNumbering,
  type Numbering,
  raiseNextNumber,
  readDocument,
  reserveFiscalNumber,
  type WrittenDocument,
} from './fiscalNumbering'

const TRANSMISSION_LIMIT_MS = 10_000

/** How long the Portal took. Filled in while the request runs, so that its caller also has it after a failure. */
export interface RequestTiming {
  /** Null when no request was made. */
  transmit_ms: number | null
  responded_at: string | null
}

/** Numbers may come as text. */
interface TransmitReply {
  fiscalmodel?: string | number | null
  documentnumber?: string | number | null
  documentseries?: string | number | null
  fiscalkey?: string | null
  fiscalqrcode?: string | null
  fiscalprotocol?: string | null
  fiscalxml?: string | null
  fiscalstatus?: string | null
  respondedat?: string | null
}

/** Has the Portal issue a document, and notes the timing on the way. Throws when it gave no usable answer in time. */
export function transmitToPortal(
  iddocument: string,
  timing: RequestTiming,
  written?: WrittenDocument,
): AppThunk<Promise<FiscalData>> {
  return async (dispatch, getState) => {
    const document = written?.document ?? (await readDocument(iddocument))
    const numbering = await dispatch(numberBeforeTransmission(document, written?.number))
    const { lines, payments } = written ?? (await readRows(iddocument))
    const { documentSeries55, nextDocumentNumber55, documentSeries65, nextDocumentNumber65 } =
      getState().HelperSettings.fiscal
    const request = {
      document: { ...document, ...numbering },
      arr_documentproduct: lines,
      arr_documentpayment: payments,
      legacy: { documentSeries55, nextDocumentNumber55, documentSeries65, nextDocumentNumber65 },
    }

    const startedAt = performance.now()
    let reply: TransmitReply | null = null
    try {
      const answer = await server.post<TransmitReply>('/fiscal/transmit', request, { timeout: TRANSMISSION_LIMIT_MS })
      reply = answer === true ? null : answer.data
    } finally {
      timing.transmit_ms = Math.max(0, Math.round(performance.now() - startedAt))
    }
    timing.responded_at = reply?.respondedat ?? null

    const issued = validateTransmitReply(reply)
    if (isDocumentModel(issued.model)) dispatch(raiseNextNumber(issued.model, issued.document_number + 1))
    return {
      ...issued,
      sale_qrcode: reply?.fiscalqrcode || getNfceQrContent(getState().HelperSettings, issued.model, issued.sale_key),
      sale_protocol: reply?.fiscalprotocol ?? null,
      sale_xml: reply?.fiscalxml ?? null,
      fiscal_status: reply?.fiscalstatus ?? null,
      fiscal_reason: reply?.fiscalprotocol ? null : 'portal_timeout',
      contingency: 0,
    }
  }
}

async function readRows(iddocument: string): Promise<Pick<WrittenDocument, 'lines' | 'payments'>> {
  // In the order of the coupon: all lines of a sale were created at the same moment.
  const lines = await db.documentproduct.where({ iddocument }).sortBy('sequential')
  return { lines, payments: await db.documentpayment.where({ iddocument }).sortBy('created') }
}

/**
 * An NFC-e is numbered before it is sent, so that a contingency after a time-out carries the same number and key. Every
 * document is sent with its model: left to choose, the Portal might take another than the customer was told.
 */
function numberBeforeTransmission(
  document: DocumentRecord,
  known: FiscalNumber | null | undefined,
): AppThunk<Promise<Partial<Numbering>>> {
  return async (dispatch, getState) => {
    const settings = getState().HelperSettings
    try {
      const { model, number } = known
        ? { model: known.model, number: known }
        : await dispatch(reserveNumberBeforeTransmission(document))
      if (!number) return { model }
      const { document_series, document_number } = number
      const sale_key = buildFiscalAccessKey(settings, document, model, document_series, document_number)
      return { model, document_number, document_series, sale_key }
    } catch (error) {
      reportError('medium', 'pre-transmit-reservation', getErrorMessage(error))
      return {}
    }
  }
}

/** Only the model where the Portal gives the number. */
function reserveNumberBeforeTransmission(
  document: DocumentRecord,
): AppThunk<Promise<{ model: string; number: FiscalNumber | null }>> {
  return async (dispatch, getState) => {
    const settings = getState().HelperSettings
    const { reservation, model } = await findNumbering(document, settings)
    if (model !== '65') return { model, number: null }
    const series = reservation?.document_series ?? settings.fiscal.documentSeries65
    const nextNumber = reservation?.document_number ?? settings.fiscal.nextDocumentNumber65
    if (!isValidDocumentSeries(series) || !nextNumber) return { model, number: null }
    return { model, number: await dispatch(reserveFiscalNumber(document, model, series, nextNumber)) }
  }
}

const isMissing = (value: unknown) => value === null || value === undefined || value === ''

/** What the Portal issued, its numbers as numbers: in the index of the database "57" is not 57. Throws in words. */
function validateTransmitReply(reply: TransmitReply | null) {
  if (!reply || typeof reply !== 'object') throw new Error('Resposta inválida do portal.')
  const { fiscalmodel, documentnumber, documentseries, fiscalkey } = reply
  if ([fiscalmodel, documentnumber, documentseries, fiscalkey].some(isMissing)) {
    throw new Error('Resposta do portal sem os dados fiscais mínimos.')
  }
  if (!isValidDocumentSeries(documentseries)) throw new Error('Resposta do portal com série fiscal inválida.')
  if (!isValidSaleKey(fiscalkey)) throw new Error('Resposta do portal com chave fiscal inválida.')
  const issued = {
    model: String(fiscalmodel),
    document_number: Number(documentnumber),
    document_series: Number(documentseries),
    sale_key: String(fiscalkey),
  }
  if (!isSaleKeyConsistent(issued)) throw new Error('Resposta do portal com número fiscal divergente da chave.')
  return issued
}
