import type { AppThunk } from '@/core/store'
import { type DocumentModel, getDefaultDocumentModel, isDocumentModel } from '@/fiscal/rules/documentModel'
import {
  isValidDocumentNumber,
  isValidDocumentSeries,
  isValidSaleKey,
  padModel,
  saleKeyCheckDigit,
} from '@/fiscal/rules/saleKey'
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { normalizeAlphanumeric } from '@/helper/Function/identifiers'
import { parseNumber } from '@/helper/Function/numbers'
import { saveSettings } from '@/helper/Function/settings/saveSettings'
import type {
  DocumentPaymentRecord,
  DocumentProductRecord,
  DocumentRecord,
  FiscalReservationRecord,
} from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'

const HIGHEST_NUMBER = 999_999_999

/** A document as it was just written, with its rows in the order of the coupon: nobody needs to read it back. */
export interface WrittenDocument {
  document: DocumentRecord
  lines: DocumentProductRecord[]
  payments: DocumentPaymentRecord[]
  /** Reserved in the same write; null when the document has none yet, or may have an older one. */
  number: FiscalNumber | null
}

/** The fiscal fields to merge into a document. */
export type FiscalData = Partial<DocumentRecord>
export type Numbering = Pick<DocumentRecord, 'model' | 'document_number' | 'document_series' | 'sale_key'>

/** A number given to a document, and the next one its series will give. */
export interface FiscalNumber {
  model: string
  document_series: number
  document_number: number
  next_number: number
}

export async function readDocument(iddocument: string): Promise<DocumentRecord> {
  const document = await db.document.get(iddocument)
  if (!document) throw new Error('Documento não encontrado para transmissão.')
  return document
}

const getReservation = (iddocument: string): Promise<FiscalReservationRecord | undefined> =>
  db.fiscalreservation.get(`document:${iddocument}`)

/**
 * The number that a document may have already, and the model it is issued under: the one it was numbered with, else its
 * own, else the one its customer calls for.
 */
export async function findNumbering(
  document: DocumentRecord,
  settings: HelperSettings,
): Promise<{ reservation: FiscalReservationRecord | undefined; model: DocumentModel }> {
  const reservation = await getReservation(document.iddocument)
  const model =
    [reservation?.model, document.model].find(isDocumentModel) ?? getDefaultDocumentModel(document, settings)
  return { reservation, model }
}

/**
 * Gives a document the next number of its series, once and for ever. The sequence remembers what it gave, so neither a
 * lowered setting nor deleted documents make it give a number twice.
 */
export function reserveFiscalNumber(
  document: Pick<DocumentRecord, 'iddocument'>,
  model: DocumentModel,
  series: unknown,
  nextNumber: unknown,
): AppThunk<Promise<FiscalNumber>> {
  return async dispatch => {
    const document_series = Number(series)
    const first = Number(nextNumber)
    if (!Number.isInteger(first) || first <= 0 || first > HIGHEST_NUMBER) {
      throw new Error('Próximo número fiscal inválido. Informe um número entre 1 e 999999999.')
    }
    const updated = trustedNow()
    const reserved = await runCriticalWrite(() =>
      db.transaction('rw', db.fiscalreservation, db.document, () =>
        takeNumber(document.iddocument, model, document_series, first, updated),
      ),
    )
    if (!reserved) throw new Error('A numeração fiscal atingiu o limite de 999999999.')
    dispatch(raiseNextNumber(model, reserved.next_number))
    return reserved
  }
}

/**
 * Reserves the number of a new NFC-e in the transaction that stores it, which needs `fiscalreservation` and `document`:
 * neither is ever there without the other. Answers null where the transmission has to decide, or to tell what is wrong.
 */
export async function reserveNumberOfNewDocument(
  document: DocumentRecord,
  settings: HelperSettings,
  updated: Date,
): Promise<FiscalNumber | null> {
  const { documentSeries65: series, nextDocumentNumber65: nextNumber } = settings.fiscal
  const model = isDocumentModel(document.model) ? document.model : getDefaultDocumentModel(document, settings)
  if (model !== '65' || !isValidDocumentSeries(series) || !isValidDocumentNumber(nextNumber)) return null
  return takeNumber(document.iddocument, model, Number(series), Number(nextNumber), updated)
}

/** The settings follow every number that was given, by this terminal or by the Portal, and never fall back. */
export function raiseNextNumber(model: DocumentModel, nextNumber: number): AppThunk {
  return (dispatch, getState) => {
    const key = model === '55' ? 'nextDocumentNumber55' : 'nextDocumentNumber65'
    if ((Number(getState().HelperSettings.fiscal[key]) || 0) >= nextNumber) return
    // Not awaited: `saveSettings` changes the store and the disk before its own first wait.
    void dispatch(saveSettings({ fiscal: { [key]: nextNumber } }))
  }
}

/** Null when the series is used up. */
async function takeNumber(
  iddocument: string,
  model: DocumentModel,
  document_series: number,
  first: number,
  updated: Date,
): Promise<FiscalNumber | null> {
  const sequence_key = `${model}:${document_series}`
  const [existing, sequence] = await db.fiscalreservation.bulkGet([
    `document:${iddocument}`,
    `sequence:${sequence_key}`,
  ])
  if (existing) return { ...existing, document_number: Number(existing.document_number) }

  const highestStored = sequence ? 0 : await findHighestNumber(model, document_series)
  const document_number = Math.max(first, Number(sequence?.next_number) || 0, highestStored + 1)
  if (document_number > HIGHEST_NUMBER) return null

  const numbering = { sequence_key, model, document_series, next_number: document_number + 1, updated }
  await db.fiscalreservation.bulkPut([
    { ...numbering, id: `sequence:${sequence_key}` },
    { ...numbering, id: `document:${iddocument}`, iddocument, document_number },
  ])
  return { model, document_series, document_number, next_number: document_number + 1 }
}

/** The highest number that the stored documents have in a series. Needed once, while its sequence has no record yet. */
async function findHighestNumber(model: DocumentModel, series: number): Promise<number> {
  let highest = 0
  await db.document.each(document => {
    const number = Number(document.document_number)
    const isOfSeries = padModel(document.model) === model && Number(document.document_series) === series
    if (isOfSeries && Number.isInteger(number)) highest = Math.max(highest, number)
  })
  return highest
}

/**
 * The eight digits that the key has of its own, which must differ from the number beside them. They come from the total
 * in cents, and not from chance, so that a document whose key is built again gets the same one.
 */
function buildNumericCode(total: unknown, number: number): string {
  const cents = Math.round((parseNumber(total as string | number | null) ?? 0) * 100)
  return String(cents === number ? cents + 1 : cents)
    .slice(0, 8)
    .padStart(8, '0')
}

export function buildFiscalAccessKey(
  { store }: Pick<HelperSettings, 'store'>,
  document: Pick<DocumentRecord, 'created' | 'total_document'>,
  model: string,
  series: string | number,
  number: string | number,
): string {
  if (!isValidDocumentSeries(series)) throw new Error('Série fiscal inválida. Informe um número entre 0 e 999.')
  const created = new Date(document.created)
  const cnpj = normalizeAlphanumeric(store.cnpj)
  const documentNumber = parseNumber(number) ?? 0
  const digits = (value: unknown, length: number) => String(value ?? '').padStart(length, '0')
  const first43 = [
    digits(store.stateCode, 2),
    digits(created.getFullYear() % 100, 2),
    digits(created.getMonth() + 1, 2),
    digits(cnpj, 14),
    digits(model, 2),
    digits(parseNumber(series), 3),
    digits(documentNumber, 9),
    '1',
    buildNumericCode(document.total_document, documentNumber),
  ].join('')
  const key = first43 + saleKeyCheckDigit(first43)
  // Without its state or its CNPJ a store would get a well-formed key of zeros.
  if (!store.stateCode || !cnpj || !isValidSaleKey(key)) {
    throw new Error('Não foi possível gerar uma chave fiscal válida.')
  }
  return key
}
