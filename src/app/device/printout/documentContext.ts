import type { AppState } from '@/core'
import { db } from '@/helper/Database'
import { dateLibrary, formatNumber } from '@/helper/Function'
import type { DocumentPaymentRecord, DocumentProductRecord, DocumentRecord } from '@/type/database'
import type { HelperSettings } from '@/type/HelperSettings'
import { PrintBuilder } from '../print/PrintBuilder'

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

export const DOCUMENT_NOT_FOUND = 'Documento não encontrado para impressão.'

const byTime = (a: { created: Date }, b: { created: Date }) => Number(new Date(a.created)) - Number(new Date(b.created))

export async function loadDocument(iddocument: unknown): Promise<DocumentRecord> {
  if (typeof iddocument !== 'string' || !iddocument)
    throw new Error('ID do documento não foi informado para impressão.')
  const document = await db.document.get(iddocument)
  if (!document) throw new Error(DOCUMENT_NOT_FOUND)
  return document
}

export async function loadDocumentContext(
  { HelperSettings }: Pick<AppState, 'HelperSettings'>,
  document: DocumentRecord,
  modelOverride?: string,
): Promise<DocumentContext> {
  const { iddocument } = document
  const products = await db.documentproduct.where({ iddocument }).toArray()
  const payments = await db.documentpayment.where({ iddocument }).toArray()
  const builder = new PrintBuilder(HelperSettings, { model: modelOverride })
  return {
    builder,
    columns: builder.columns,
    model: modelOverride ?? String(HelperSettings.printer.model),
    settings: HelperSettings,
    document,
    products: products.sort((a, b) => a.sequential - b.sequential),
    payments: payments.sort(byTime),
  }
}

export const money = (value: unknown) => formatNumber(value as number)
export const formatDate = (value: Date | string) => dateLibrary(value).format('DD/MM/YYYY')
export const formatTime = (value: Date | string) => dateLibrary(value).format('HH:mm:ss')
