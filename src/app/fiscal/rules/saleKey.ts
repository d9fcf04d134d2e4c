import type { DocumentRecord } from '@/type/database'

/** The access key of a fiscal document: 44 characters that carry its model, series and number. */

const MODEL_LENGTH = 2

/** A document's model as two digits, as keys and rules compare it. */
export function padModel(model: string | number | null | undefined): string {
  return String(model ?? '').padStart(MODEL_LENGTH, '0')
}

const normalizeKey = (key: string | null | undefined) => (key ?? '').trim().toUpperCase()

/** The last character of a key, from the 43 before it: weights 2 to 9 in turn, the rightmost weighing 2. */
export function saleKeyCheckDigit(first43: string): number {
  const sum = [...first43]
    .reverse()
    .reduce((total, character, index) => total + (character.charCodeAt(0) - 48) * (2 + (index % 8)), 0)
  return sum % 11 < 2 ? 0 : 11 - (sum % 11)
}

export function isValidSaleKey(key: string | null | undefined): boolean {
  const text = normalizeKey(key)
  return /^\d{6}[A-Z0-9]{12}\d{26}$/.test(text) && saleKeyCheckDigit(text.slice(0, 43)) === Number(text.at(-1))
}

export interface SaleKeyParts {
  model: string
  document_series: number
  document_number: number
}

/** What a valid key tells of its document; null for an invalid one. */
export function parseSaleKey(key: string | null | undefined): SaleKeyParts | null {
  if (!isValidSaleKey(key)) return null
  const text = normalizeKey(key)
  return {
    model: text.slice(20, 22),
    document_series: Number(text.slice(22, 25)),
    document_number: Number(text.slice(25, 34)),
  }
}

type NumberedDocument = Partial<Pick<DocumentRecord, 'model' | 'document_series' | 'document_number' | 'sale_key'>>

/** Whether a document's model, series and number are those of its key. */
export function isSaleKeyConsistent(document: NumberedDocument): boolean {
  const { model, document_series, document_number, sale_key } = document
  const parts = parseSaleKey(sale_key)
  return (
    parts !== null &&
    ['55', '65'].includes(parts.model) &&
    isValidDocumentSeries(document_series) &&
    isValidDocumentNumber(document_number) &&
    parts.model === padModel(model) &&
    parts.document_series === Number(document_series) &&
    parts.document_number === Number(document_number)
  )
}

/** 0 to 999, as a number or as text. */
export function isValidDocumentSeries(value: unknown): boolean {
  return /^\d{1,3}$/.test(String(value ?? '').trim())
}

/** 1 to 999999999, as a number or as text. */
export function isValidDocumentNumber(value: unknown): boolean {
  const text = String(value ?? '').trim()
  return /^\d{1,9}$/.test(text) && Number(text) >= 1
}
