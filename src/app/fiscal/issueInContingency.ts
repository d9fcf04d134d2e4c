/*
 * Gives a stored document its number, key and QR content without asking the Portal, and returns
 * them as fields to merge. The document is read first, then its number is found or reserved, then
 * the key is built from that number, and the fields come last. Only the reservation and the
 * setting of the next number are written on the way; storing the returned fields is left to the
 * caller. A document that is in contingency already, with a key that fits, skips to the last step
 * and keeps both.
 */
import type { AppThunk } from '@/core/store'
import { classifyRequestError } from '@/fiscal/rules/classifyRequestError'
import type { DocumentModel } from '@/fiscal/rules/documentModel'
import { getNfceQrContent } from '@/fiscal/rules/getNfceQrContent'
import { isSaleKeyConsistent, isValidDocumentSeries } from '@/fiscal/rules/saleKey'
import type { HelperSettings } from '@/type/HelperSettings'
import {
  buildFiscalAccessKey,
  type FiscalData,
  findNumbering,
  type Numbering,
  readDocument,
  reserveFiscalNumber,
} from './fiscalNumbering'

/**
 * Zero counts as set, because 0 is a valid series.
 */
const isSet = (value: unknown) => value !== null && value !== undefined && value !== ''

/** The series and next number of a model as the store set them; throws in words when they are missing. */
function readSeries({ fiscal }: HelperSettings, model: DocumentModel): { series: unknown; nextNumber: unknown } {
  const isNfe = model === '55'
  const series = isNfe ? fiscal.documentSeries55 : fiscal.documentSeries65
  const nextNumber = isNfe ? fiscal.nextDocumentNumber55 : fiscal.nextDocumentNumber65
  const documents = isNfe ? 'dos documentos modelo 55 (NF-e)' : 'dos documentos modelo 65 (NFC-e)'
  if (!isSet(series)) throw new Error(`Série ${documents} não configurada.`)
  // Only its presence is checked here; `reserveFiscalNumber` refuses a next number that is out of
  // range.
  if (!isSet(nextNumber)) throw new Error(`Próximo número ${documents} não configurado.`)
  if (!isValidDocumentSeries(series)) throw new Error(`Série ${documents} inválida. Informe um número entre 0 e 999.`)
  return { series, nextNumber }
}

/** Numbers the document by itself; the Portal transmits it once it is reached again. */
export function issueInContingency(
  iddocument: string,
  error: unknown = null,
  isForced = false,
): AppThunk<Promise<FiscalData>> {
  return async (dispatch, getState) => {
    const document = await readDocument(iddocument)
    const settings = getState().HelperSettings
    const { reservation, model } = await findNumbering(document, settings)
    // The model found replaces the document's own before the comparison, as the reservation may
    // name another one. No error is passed on, so the reason is `forced` or null.
    if (Number(document.contingency) === 1 && isSaleKeyConsistent({ ...document, model })) {
      return buildContingencyFields(settings, { ...document, model }, null, isForced)
    }
    // A document with a reservation does not need the settings, so it can be issued even if they
    // have been emptied since. Its own number serves as the next one, and the reservation is
    // handed back as it was.
    const { series, nextNumber } = reservation
      ? { series: reservation.document_series, nextNumber: reservation.document_number }
      : readSeries(settings, model)
    const { document_series, document_number } = await dispatch(
      reserveFiscalNumber(document, model, series, nextNumber),
    )
    const sale_key = buildFiscalAccessKey(settings, document, model, document_series, document_number)
    const numbering = { model, document_number, document_series, sale_key }
    // The reservation is stored by now. If this throws, another attempt finds it and uses the same
    // number again.
    if (!isSaleKeyConsistent(numbering)) throw new Error('Número fiscal e chave de contingência não correspondem.')
    return buildContingencyFields(settings, numbering, error, isForced)
  }
}

function buildContingencyFields(
  settings: HelperSettings,
  { model, document_number, document_series, sale_key }: Numbering,
  error: unknown,
  isForced: boolean,
): FiscalData {
  const errorClass = error ? classifyRequestError(error) : null
  // A `network_error` gives `offline`, any other class `uncertain_timeout`, and no error null.
  // Being forced goes before all of these, while `fiscal_error` still keeps the class.
  const reasonOfError = errorClass === 'network_error' ? 'offline' : errorClass && 'uncertain_timeout'
  return {
    model,
    document_number,
    document_series,
    sale_key,
    sale_qrcode: getNfceQrContent(settings, String(model), sale_key ?? ''),
    sale_protocol: null,
    fiscal_status: 'contingency',
    fiscal_reason: isForced ? 'forced' : reasonOfError,
    fiscal_error: errorClass,
    contingency: 1,
  }
}
