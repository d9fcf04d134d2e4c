/*
 * Pages through the sales of one shift in the Portal and writes those whose iddocument is not yet
 * in the local database, one transaction per page. fetchShiftDocuments drives the loop and keeps
 * the counts. storeMissingDocuments filters a page and spreads its nested lines and payments over
 * three tables, with convert turning texts back into dates and numbers. The caller gets a result
 * when at least as many documents as the Portal announced have come through, and an error
 * otherwise.
 */
import { runCriticalWrite } from '@/helper/Database/criticalWrite'
import { db } from '@/helper/Database/database'
import { parseCloudDate } from '@/helper/Function/dates'
import { server } from '@/sync/client/PortalClient'
import {
  type DocumentPaymentRecord,
  type DocumentProductRecord,
  type DocumentRecord,
  SYNCHRONIZATION_SENT,
} from '@/type/database'
import { type CloudDocument, readDocumentsAnswer, toNumber } from './cloudRecords'

const PAGE_LIMIT_MS = 30_000
const PAGE_SIZE = 50
const NON_FISCAL_NUMBER_LENGTH = 8

const DOCUMENT_NUMBERS = [
  'terminal_number',
  'total_quantity',
  'total_gross',
  'total_discount',
  'total_surcharge',
  'total_delivery_fee',
  'total_service_fee',
  'total_promotion',
  'total_vip_discount',
  'total_document',
  'total_received',
  'total_change',
] as const
const LINE_NUMBERS = [
  'sequential',
  'original_price',
  'price',
  'quantity',
  'unit_discount',
  'unit_surcharge',
  'unit_promotion',
  'vip_unit_discount',
  'vip_quantity',
  'total_gross',
  'total_discount',
  'total_surcharge',
  'total_promotion',
  'total_vip_discount',
  'total_item',
  'prorated_discount',
  'prorated_surcharge',
  'prorated_delivery_fee',
  'prorated_service_fee',
  'prorated_paymentmethod_surcharge',
] as const
const PAYMENT_NUMBERS = ['total_payment', 'total_received', 'total_change', 'installments'] as const

/** Stores the sales of the shift that are missing here, page by page; what is stored stays when a later page fails. */
export async function fetchShiftDocuments(
  requestData: Record<string, string>,
  idcashiercontrol: string,
): Promise<{ restored: number; processed: number }> {
  let restored = 0
  let processed = 0
  // The total of the first answer holds for the whole run; later answers do not move the goal.
  let expected: number | null = null
  for (let offset = 0; ; offset += PAGE_SIZE) {
    const fields = { ...requestData, idcashiercontrol, limit: PAGE_SIZE, offset }
    const answer = await server.get('/synchronize/cashiercontrol/opened/document', fields, { timeout: PAGE_LIMIT_MS })
    const { cashiercontrol, total, document: page } = readDocumentsAnswer(answer)
    // Checked before the page is stored, since an answer for another cashier would bring in the
    // sales of another shift. An answer that names no cashier passes.
    if (cashiercontrol?.idcashiercontrol && cashiercontrol.idcashiercontrol !== idcashiercontrol) {
      throw new Error('O caixa aberto deste terminal mudou durante a restauração.')
    }
    expected ??= total
    restored += await storeMissingDocuments(page)
    processed += page.length
    // A short page ends the loop too, so a total that is too high cannot keep it asking. With 120
    // sales the pages hold 50, 50 and 20, and the loop ends at offset 100.
    if (processed >= expected || page.length < PAGE_SIZE) break
  }
  // Throwing keeps the caller from taking a partial shift for a complete one. A new run starts at
  // offset 0 again and skips what was stored by then.
  if (processed < expected) {
    throw new Error(`Foram recuperadas ${processed} de ${expected} vendas do turno. Tente restaurar novamente.`)
  }
  return { restored, processed }
}

async function storeMissingDocuments(page: CloudDocument[]): Promise<number> {
  const ids = page.map(row => row.iddocument)
  // The keys are enough: a sale that is already here is left as it is, even if the Portal holds
  // other values for it.
  const known = new Set(await db.document.where('iddocument').anyOf(ids).primaryKeys())
  const missing = page.filter(row => !known.has(row.iddocument))
  if (!missing.length) return 0

  const documents = missing.map(({ documentproduct: _lines, documentpayment: _payments, ...row }) => ({
    ...convert<DocumentRecord>(row, ['created', 'cancelled'], DOCUMENT_NUMBERS),
    document_number: readDocumentNumber(row),
    synchronization: SYNCHRONIZATION_SENT,
    synchronization_fiscal_pending: SYNCHRONIZATION_SENT,
    contingency: 0,
  }))
  const lines = missing.flatMap(({ iddocument, documentproduct }) =>
    documentproduct.map(row => ({ ...convert<DocumentProductRecord>(row, ['created'], LINE_NUMBERS), iddocument })),
  )
  // Payments get a fresh id, so storing the same document twice would double them; the filter on
  // known documents prevents that.
  const payments = missing.flatMap(({ iddocument, created, documentpayment }) =>
    documentpayment.map(row => ({
      // The balance finds payments by their time: one that has none takes its document's.
      ...convert<DocumentPaymentRecord>(
        { ...row, created: row.created || created },
        ['created', 'updated'],
        PAYMENT_NUMBERS,
      ),
      iddocumentpayment: crypto.randomUUID(),
      iddocument,
    })),
  )
  await runCriticalWrite(() =>
    db.transaction('rw', db.document, db.documentproduct, db.documentpayment, async () => {
      // The three tables change together or not at all. A document found here is skipped by later
      // runs, so one stored without its lines or payments would stay incomplete.
      await db.documentproduct.bulkPut(lines)
      await db.documentpayment.bulkPut(payments)
      await db.document.bulkPut(documents)
    }),
  )
  return missing.length
}

/** Documents without a fiscal key are numbered with a text, by which their refund and their voucher are found again. */
function readDocumentNumber({ document_number, sale_key, operation }: Record<string, unknown>): string | number | null {
  // With a fiscal key, for a budget or without a number, the value goes through toNumber.
  // Otherwise 300001 becomes the text '00300001'.
  if (sale_key || operation === 'budget' || !document_number) return toNumber(document_number)
  return String(document_number).padStart(NON_FISCAL_NUMBER_LENGTH, '0')
}

/** The record as it was uploaded, with the named fields read as dates and numbers again. */
function convert<Row>(row: Record<string, unknown>, dates: readonly string[], numbers: readonly string[]): Row {
  const converted = { ...row }
  // A field the row does not have stays absent instead of being added with an empty value.
  for (const field of dates) if (field in row) converted[field] = parseCloudDate(String(row[field] ?? ''))
  for (const field of numbers) if (field in row) converted[field] = toNumber(row[field])
  // The cast checks nothing: fields outside the two lists keep the type they arrived with.
  return converted as Row
}
