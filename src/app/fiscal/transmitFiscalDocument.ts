import type { AppDispatch, AppState, AppThunk } from '@/core'
import { db } from '@/helper/Database'
import { reportError, saveSettings } from '@/helper/Function'
import { server } from '@/sync'
import type { DocumentRecord } from '@/type/database'
import { classifyRequestError } from './classifyRequestError'
import {
  buildFiscalAccessKey,
  getDocumentReservation,
  reserveFiscalNumber,
  resolveFiscalModel,
} from './fiscalNumbering'
import { getNfceQrContent } from './getNfceQrContent'
import { issueInContingency } from './issueInContingency'
import { isSaleKeyConsistent, isValidDocumentSeries, isValidSaleKey } from './saleKey'

/** The longest that a customer waits for the Portal. */
const TRANSMISSION_LIMIT_MS = 10_000

/** The fiscal fields to merge into the document. */
export type FiscalData = Partial<DocumentRecord>

export interface TransmissionTiming {
  transmit_ms: number | null
  result: 'answered' | 'timeout' | 'offline' | 'error' | 'forced'
  responded_at: string | null
}

export interface FiscalResult {
  updateData: FiscalData
  timing: TransmissionTiming
}

interface TransmitReply {
  fiscalmodel?: string
  documentnumber?: string | number
  documentseries?: string | number
  fiscalkey?: string
  fiscalqrcode?: string | null
  fiscalprotocol?: string | null
  fiscalxml?: string | null
  fiscalstatus?: string | null
  respondedat?: string | null
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error))

const RESULT_OF_ERROR = {
  terminal_timeout: 'timeout',
  network_error: 'offline',
  http_error: 'error',
  unknown_error: 'error',
} as const

/**
 * Makes a stored document a fiscal one: through the Portal when it answers in time, else in contingency, with a number
 * and a key of the terminal's own. Throws only when no contingency can be issued either.
 */
export async function transmitFiscalDocument(
  state: Pick<AppState, 'HelperSettings'>,
  dispatch: AppDispatch,
  iddocument: string,
): Promise<FiscalResult> {
  if (state.HelperSettings.fiscal.transmitSalesInContingency) {
    const forced = await dispatch(issueForcedContingency(iddocument))
    if (forced) return { updateData: forced, timing: { transmit_ms: null, result: 'forced', responded_at: null } }
  }
  const timing = { transmit_ms: null as number | null, responded_at: null as string | null }
  try {
    const updateData = await dispatch(transmitToPortal(iddocument, timing))
    return { updateData, timing: { ...timing, result: 'answered' } }
  } catch (error) {
    const updateData = await dispatch(issueInContingency(iddocument, error))
    return { updateData, timing: { ...timing, result: RESULT_OF_ERROR[classifyRequestError(error)] } }
  }
}

/** An NFC-e that is not transmitted at once, as the store asked for; null when it has to be transmitted after all. */
function issueForcedContingency(iddocument: string): AppThunk<Promise<FiscalData | null>> {
  return async (dispatch, getState) => {
    try {
      const document = await readDocument(iddocument)
      const reservation = await getDocumentReservation(iddocument)
      const model = resolveFiscalModel(document, reservation, getState().HelperSettings)
      return model === '65' ? await dispatch(issueInContingency(iddocument, null, true)) : null
    } catch (error) {
      reportError('medium', 'forced-contingency', messageOf(error))
      return null
    }
  }
}

export async function readDocument(iddocument: string): Promise<DocumentRecord> {
  const document = await db.document.get(iddocument)
  if (!document) throw new Error('Documento não encontrado para transmissão.')
  return document
}

type Numbering = Pick<DocumentRecord, 'model' | 'document_number' | 'document_series' | 'sale_key'>

/** An NFC-e is numbered before it is sent, so that a contingency after a time-out carries the same number and key. */
function reserveNumberBeforeTransmission(document: DocumentRecord): AppThunk<Promise<Numbering | null>> {
  return async (dispatch, getState) => {
    try {
      const reservation = await getDocumentReservation(document.iddocument)
      const model = resolveFiscalModel(document, reservation, getState().HelperSettings)
      if (model !== '65') return null

      const { documentSeries65, nextDocumentNumber65 } = getState().HelperSettings.fiscal
      if (!reservation && (!isValidDocumentSeries(documentSeries65) || !nextDocumentNumber65)) return null
      const { document_series, document_number } = await dispatch(
        reserveFiscalNumber(
          document,
          model,
          reservation?.document_series ?? documentSeries65,
          reservation?.document_number ?? nextDocumentNumber65,
        ),
      )
      const sale_key = buildFiscalAccessKey(
        getState().HelperSettings,
        document,
        model,
        document_series,
        document_number,
      )
      return { model, document_number, document_series, sale_key }
    } catch (error) {
      reportError('medium', 'pre-transmit-reservation', messageOf(error))
      return null
    }
  }
}

const byCreation = (a: { created: Date }, b: { created: Date }) => Number(a.created) - Number(b.created)

function transmitToPortal(
  iddocument: string,
  timing: { transmit_ms: number | null; responded_at: string | null },
): AppThunk<Promise<FiscalData>> {
  return async (dispatch, getState) => {
    const document = await readDocument(iddocument)
    const numbering = await dispatch(reserveNumberBeforeTransmission(document))
    const [products, payments] = await Promise.all([
      db.documentproduct.where({ iddocument }).toArray(),
      db.documentpayment.where({ iddocument }).toArray(),
    ])
    const { documentSeries55, nextDocumentNumber55, documentSeries65, nextDocumentNumber65 } =
      getState().HelperSettings.fiscal
    const request = {
      document: { ...document, ...numbering },
      arr_documentproduct: products.sort(byCreation),
      arr_documentpayment: payments.sort(byCreation),
      legacy: { documentSeries55, nextDocumentNumber55, documentSeries65, nextDocumentNumber65 },
    }

    const startedAt = performance.now()
    let reply: TransmitReply | null = null
    try {
      const answer = await server.post<Record<keyof TransmitReply, string>>('/fiscal/transmit', request, {
        timeout: TRANSMISSION_LIMIT_MS,
      })
      reply = answer === true ? null : answer.data
    } finally {
      timing.transmit_ms = Math.max(0, Math.round(performance.now() - startedAt))
    }
    timing.responded_at = reply?.respondedat ?? null
    const { fiscalmodel, documentnumber, documentseries, fiscalkey, ...rest } = validateTransmitReply(reply)

    dispatch(raiseNextNumber(fiscalmodel, documentnumber))
    return {
      model: fiscalmodel,
      document_number: documentnumber,
      document_series: documentseries,
      sale_key: fiscalkey,
      sale_qrcode: rest.fiscalqrcode || getNfceQrContent(getState().HelperSettings, fiscalmodel, fiscalkey),
      sale_protocol: rest.fiscalprotocol ?? null,
      sale_xml: rest.fiscalxml ?? null,
      fiscal_status: rest.fiscalstatus ?? null,
      fiscal_reason: rest.fiscalprotocol ? null : 'portal_timeout',
      contingency: 0,
    }
  }
}

/** The reply with its numbers as numbers (in the index of the database "57" is not 57); throws in words. */
export function validateTransmitReply(reply: TransmitReply | null) {
  if (!reply || typeof reply !== 'object') throw new Error('Resposta inválida do portal.')
  const { fiscalmodel, documentnumber, documentseries, fiscalkey } = reply
  const isMissing = (value: unknown) => value === null || value === undefined || value === ''
  if ([fiscalmodel, documentnumber, documentseries, fiscalkey].some(isMissing)) {
    throw new Error('Resposta do portal sem os dados fiscais mínimos.')
  }
  if (!isValidDocumentSeries(documentseries)) throw new Error('Resposta do portal com série fiscal inválida.')
  if (!isValidSaleKey(fiscalkey)) throw new Error('Resposta do portal com chave fiscal inválida.')
  const numbered = {
    ...reply,
    fiscalmodel: String(fiscalmodel),
    documentnumber: Number(documentnumber),
    documentseries: Number(documentseries),
    fiscalkey: String(fiscalkey),
  }
  const isConsistent = isSaleKeyConsistent({
    model: numbered.fiscalmodel,
    document_number: numbered.documentnumber,
    document_series: numbered.documentseries,
    sale_key: numbered.fiscalkey,
  })
  if (!isConsistent) throw new Error('Resposta do portal com número fiscal divergente da chave.')
  return numbered
}

/** The settings never fall behind a number that the Portal used. */
function raiseNextNumber(model: string, number: number): AppThunk {
  return (dispatch, getState) => {
    if (model !== '55' && model !== '65') return
    const key = model === '55' ? 'nextDocumentNumber55' : 'nextDocumentNumber65'
    const next = Number.parseInt(String(getState().HelperSettings.fiscal[key]), 10) || 0
    if (next < number + 1) void dispatch(saveSettings({ fiscal: { [key]: number + 1 } }))
  }
}
