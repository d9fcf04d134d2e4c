import { db } from '@/helper/Database/database'
import { formatCpfCnpj } from '@/helper/Function/identifiers'
import type { DocumentRecord } from '@/type/database'

export interface DocumentSearch {
  since: Date
  admits: (document: DocumentRecord) => boolean
  /** The operations of the admitted documents, where these may be few among many sales: then the index finds them. */
  operations?: readonly string[]
}

const BATCH = 100
/** Digits of the longest document number. */
const LONGEST_NUMBER = 9

/**
 * The stored documents that match the text: those of that very number first, the oldest at the top, then the others whose
 * number, total in cents or customer match, newest first. The indexes tell which ones are worth reading: documents carry
 * their fiscal XML, and to read months of them takes many seconds.
 */
export async function findDocuments(search: DocumentSearch, text: string, limit: number): Promise<DocumentRecord[]> {
  const { since, admits, operations } = search
  const created = db.document.where('created').above(since)
  if (text === '' && !operations) return created.reverse().filter(admits).limit(limit).toArray()

  const oldestFirst = await created.primaryKeys()
  const ofOperation = operations && new Set(await db.document.where('operation').anyOf(operations).primaryKeys())
  const matching = text === '' ? null : await findMatching(text)
  const exact = /^\d+$/.test(text) ? await findOfNumber(Number(text), search) : []
  const exactIds = new Set(exact.map(({ iddocument }) => iddocument))
  const candidates = oldestFirst
    .reverse()
    .filter(id => !exactIds.has(id) && (ofOperation?.has(id) ?? true) && (matching?.has(id) ?? true))

  const found = [...exact]
  for (let start = 0; start < candidates.length && found.length < limit; start += BATCH) {
    const documents = await db.document.bulkGet(candidates.slice(start, start + BATCH))
    found.push(...documents.filter(document => document !== undefined).filter(admits))
  }
  return found.slice(0, limit)
}

/** The documents whose number begins with the text, or whose total in cents or customer's CPF/CNPJ it is. */
async function findMatching(text: string): Promise<ReadonlySet<string>> {
  const { document } = db
  const number = /^\d+$/.test(text) ? Number(text) : null
  const ranges = String(number) === text ? rangesStartingWith(Number(text)) : []
  const found = await Promise.all([
    document.where('document_number').startsWith(text).primaryKeys(),
    document
      .where('customer_cpf_cnpj')
      .anyOf([text, formatCpfCnpj(text)])
      .primaryKeys(),
    ...ranges.map(([from, to]) => document.where('document_number').between(from, to).primaryKeys()),
    ...(number === null ? [] : [document.where({ total_document: number / 100 }).primaryKeys()]),
  ])
  return new Set(found.flat())
}

/** Each fiscal model counts from 1. Numbers are stored as such, or as text with leading zeros. */
async function findOfNumber(number: number, { since, admits }: DocumentSearch): Promise<DocumentRecord[]> {
  const asText = Array.from({ length: LONGEST_NUMBER }, (_, index) => String(number).padStart(index + 1, '0'))
  const sameNumber = await db.document
    .where('document_number')
    .anyOf([number, ...asText])
    .sortBy('created')
  return sameNumber.filter(document => document.created > since && admits(document))
}

/** 12 begins 12, 120 to 129, 1200 to 1299, … */
function rangesStartingWith(number: number): [from: number, to: number][] {
  if (number === 0) return [[0, 1]]
  const powers = Array.from({ length: LONGEST_NUMBER + 1 - String(number).length }, (_, index) => 10 ** index)
  return powers.map(power => [number * power, (number + 1) * power])
}
