/*
 * Proves that the sales whose change was shown are neither lost, doubled nor altered, on the
 * terminal's disk and at the Portal. It first sends all that waits, because a sale still unsent
 * would look missing at the Portal, and only then reads both sides. The same check runs over each
 * side, followed by comparisons between the two. The sending and the search for duplicates also
 * serve the long day's closing and comparison.
 */
import type { DocumentRecord } from '../src/app/type/database'
import { SYNCHRONIZATION_SENT } from '../src/app/type/database'
import { waitFor } from '../test/operator/ShellProcess'
import type { Terminal } from '../test/terminal'
import { readBooks, type WholeDocument } from './monkey/readBooks'

/** A sale whose change was shown. */
export type ShownSale = {
  iddocument: string
  /**
   * The sale is looked up by this and not by its iddocument, so a second document from the same
   * attempt is found as well.
   */
  attempt: string | null
  total: number
  lines: number
  payments: number
}

const SENDING_MS = 60_000

/** Sends what waits, and tells where disk and Portal don't hold each shown sale exactly once. */
export async function findRecordFaults(terminal: Terminal, shown: ShownSale[]): Promise<string[]> {
  await sendEverything(terminal)
  const disk = (await readBooks(terminal)).filter(({ document_number }) => document_number)
  // Not filtered by number, unlike the disk, so a Portal document without one upsets the
  // comparison of the two lengths.
  const portal = (await terminal.portal.records('document')) as unknown as WholeDocument[]
  const authorized = await terminal.portal.records('fiscal')
  return [
    ...findFaults('No disco', disk, shown),
    ...findFaults('No Portal', portal, shown),
    ...findTwice(authorized.map(row => `${row.fiscalmodel}/${row.documentseries}/${row.documentnumber}`)).map(
      number => `O número ${number} foi autorizado para duas vendas.`,
    ),
    ...disk
      .filter(({ iddocument, status }) => portal.some(row => row.iddocument === iddocument && row.status !== status))
      .map(({ iddocument, status }) => `No disco a venda ${iddocument} está "${status}", no Portal não.`),
    ...(portal.length === disk.length ? [] : [`${disk.length} vendas no disco, ${portal.length} no Portal.`]),
  ]
}

/** A sale that the last cut caught before it had a number is still open on the screen: it is no document yet. */
export async function sendEverything(terminal: Terminal): Promise<DocumentRecord[]> {
  // Reads afresh at each call, so the error below names what is unsent at that moment.
  const readUnsent = async () =>
    (await terminal.rows<DocumentRecord>('document')).filter(
      ({ document_number, synchronization }) => document_number && synchronization !== SYNCHRONIZATION_SENT,
    )
  // Synchronizes again before each look, so a document that one attempt left behind gets another.
  await waitFor(async () => {
    await terminal.synchronize()
    return (await readUnsent()).length === 0
  }, SENDING_MS).catch(async () => {
    throw new Error(`Não chegou ao Portal: ${JSON.stringify(await readUnsent())}`)
  })
  // Read once more, so the records returned are those after the sending.
  return (await terminal.rows<DocumentRecord>('document')).filter(({ document_number }) => document_number)
}

function findFaults(place: string, documents: WholeDocument[], shown: ShownSale[]): string[] {
  const missing = shown.flatMap(sale => {
    // None means a lost sale, two or more a doubled one; contents are compared only when there is
    // exactly one.
    const found = documents.filter(({ sale_attempt_id }) => sale_attempt_id === sale.attempt)
    const [document] = found
    if (!document || found.length > 1) return [`${place}: a venda ${sale.iddocument} está ${found.length} vezes.`]
    const { iddocument, total_document, documentproduct, documentpayment } = document
    // Compared as text: a sale shown as "d1, 25.5, 2, 1" and kept with a single line reads "d1,
    // 25.5, 1, 1" and is reported with both versions.
    const kept = [iddocument, total_document, documentproduct.length, documentpayment.length].join(', ')
    const expected = [sale.iddocument, sale.total, sale.lines, sale.payments].join(', ')
    return kept === expected ? [] : [`${place}: a venda (${expected}) ficou (${kept}).`]
  })
  // The operation is part of the key, so a sale and a return may have the same number.
  const numbers = documents.map(document =>
    [document.operation, document.model, document.document_series, document.document_number].join('/'),
  )
  return [...missing, ...findTwice(numbers).map(number => `${place}: o número ${number} foi dado duas vezes.`)]
}

/**
 * Keeps each value that has an earlier equal, then drops repeats: 7, 8, 7, 7 gives a single 7.
 */
export function findTwice(values: string[]): string[] {
  return [...new Set(values.filter((value, index) => values.indexOf(value) !== index))]
}
