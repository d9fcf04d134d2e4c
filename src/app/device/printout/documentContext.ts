import type { AppState } from '@/core/store'
import { PrintBuilder } from '@/device/print/PrintBuilder'
import { db } from '@/helper/Database/database'
import { dateLibrary } from '@/helper/Function/dates'
import { formatNumber } from '@/helper/Function/numbers'
import type { DocumentPaymentRecord, DocumentProductRecord, DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { padDocumentNumber } from './blocks'

/** A stored document with everything its printout reads. */
export interface DocumentContext {
  builder: PrintBuilder
  columns: number
  /** The model whose language is written: the configured one, or "screen" and "email" on request. */
  model: string
  settings: HelperSettings
  document: DocumentRecord
  products: DocumentProductRecord[]
  payments: DocumentPaymentRecord[]
}

/** Above this width there is room for long labels; up to the other one only for the shortest. */
export const WIDE_COLUMNS = 42
export const NARROW_COLUMNS = 26

export const NOT_INFORMED = 'não informado'
export const DOCUMENT_NOT_FOUND = 'Documento não encontrado para impressão.'

export async function loadDocument(iddocument: unknown): Promise<DocumentRecord> {
  if (typeof iddocument !== 'string' || !iddocument)
    throw new Error('ID do documento não foi informado para impressão.')
  const document = await db.document.get(iddocument)
  if (!document) throw new Error(DOCUMENT_NOT_FOUND)
  return document
}

/** In the order in which they were made. */
export function loadPayments(iddocument: string): Promise<DocumentPaymentRecord[]> {
  return db.documentpayment.where({ iddocument }).sortBy('created')
}

export async function loadDocumentContext(
  { HelperSettings }: Pick<AppState, 'HelperSettings'>,
  document: DocumentRecord,
  modelOverride?: string,
): Promise<DocumentContext> {
  const { iddocument } = document
  const builder = new PrintBuilder(HelperSettings, { model: modelOverride })
  return {
    builder,
    columns: builder.columns,
    model: modelOverride ?? String(HelperSettings.printer.model),
    settings: HelperSettings,
    document,
    products: await db.documentproduct.where({ iddocument }).sortBy('sequential'),
    payments: await loadPayments(iddocument),
  }
}

export function getPrintedNumber({ operation, document_number }: DocumentRecord): string {
  return padDocumentNumber(document_number, operation === 'sale' ? 6 : 8)
}

const MODELS: Record<string, string | undefined> = { 55: 'NF-e', 65: 'NFC-e' }

/** What the customer of this document holds: without a fiscal model it must not call itself an invoice. */
export function getPaperName({ operation, model }: DocumentRecord): string {
  if (operation === 'budget') return 'Orçamento'
  return MODELS[model ?? ''] ?? 'Venda'
}

export const money = (value: unknown) => formatNumber(value)
export const formatDate = (value: Date | string) => dateLibrary(value).format('DD/MM/YYYY')
export const formatTime = (value: Date | string) => dateLibrary(value).format('HH:mm:ss')

/** "Num: 000123  Data: 28/12/2026", and the time where the paper has room for it. */
export function describeNumber(
  document: DocumentRecord,
  columns: number,
  date: Date | string = document.created,
): string {
  const time = columns > WIDE_COLUMNS ? `  Hora: ${formatTime(date)}` : ''
  return `Num: ${getPrintedNumber(document)}  Data: ${formatDate(date)}${time}`
}
