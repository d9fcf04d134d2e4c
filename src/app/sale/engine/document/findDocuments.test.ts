/*
 * Checks which stored documents findDocuments returns for a typed text, and in which order, on an
 * in-memory IndexedDB. The fake is imported first, so that the global exists before the database
 * module loads. All searches share one set of records, added once and never changed.
 */
import 'fake-indexeddb/auto'
import { beforeAll, expect, test } from 'vitest'
import { db } from '@/helper/Database/database'
import { openDatabase } from '@/helper/Database/openDatabase'
import type { DocumentRecord } from '@/type/database'
import { findDocuments } from './findDocuments'

const KEY = '35261211222333000181650010000000011000040969'
/** From the oldest to the newest. */
const DOCUMENTS: [id: string, fields: Partial<DocumentRecord>][] = [
  ['return 15', { document_number: '00000015' }],
  ['sale 15', { document_number: 15, sale_key: KEY }],
  ['sale 150', { document_number: 150, sale_key: `${KEY}0` }],
  ['sale 1499', { document_number: 1499, total_document: 1.5, sale_key: `${KEY}1` }],
  ['budget', { document_number: '00100007', total_document: 1.5, operation: 'budget' }],
  ['of Ana', { document_number: 9, customer_cpf_cnpj: '111.444.777-35' }],
  ['too old', { document_number: 150, created: new Date(2020, 0, 1) }],
]

beforeAll(async () => {
  // Each entry is created a day after the one before it, from 1 January 2026; the fields come
  // last, so 'too old' keeps its own date.
  const record = ([iddocument, fields]: (typeof DOCUMENTS)[number], index: number) =>
    ({
      iddocument,
      created: new Date(2026, 0, 1 + index),
      operation: 'sale',
      total_document: 30,
      ...fields,
    }) as DocumentRecord
  await openDatabase()
  await db.document.bulkAdd(DOCUMENTS.map(record))
})

/**
 * For '150' the exact number leads, then come the two that cost 1.50, newest first; a limit of 2
 * cuts the older of them. Leading zeros count as typed in '0010', and a customer's number is found
 * without its punctuation.
 */
const SEARCHES: [text: string, limit: number, found: string[]][] = [
  ['15', 9, ['return 15', 'sale 15', 'sale 150']],
  ['150', 9, ['sale 150', 'budget', 'sale 1499']],
  ['150', 2, ['sale 150', 'budget']],
  ['0010', 9, ['budget']],
  ['11144477735', 9, ['of Ana']],
  ['', 2, ['of Ana', 'budget']],
  ['7777', 9, []],
]
test.each(SEARCHES)('"%s" finds, of at most %i, %j', async (text, limit, expected) => {
  // Months count from 0, so the search begins on 1 July 2025, and the second document numbered 150
  // falls before it.
  const found = await findDocuments({ since: new Date(2025, 6, 1), admits: () => true }, text, limit)
  expect(found.map(({ iddocument }) => iddocument)).toEqual(expected)
})

test('the few budgets among many sales are found by what they are', async () => {
  const admits = ({ operation }: DocumentRecord) => operation === 'budget'
  const search = { since: new Date(2025, 6, 1), admits, operations: ['budget'] }
  const found = await Promise.all(['', '001', '15'].map(text => findDocuments(search, text, 9)))
  // '001' begins the budget's padded number; '15' matches sales alone, so it finds nothing here.
  expect(found.map(documents => documents.map(({ iddocument }) => iddocument))).toEqual([['budget'], ['budget'], []])
})
