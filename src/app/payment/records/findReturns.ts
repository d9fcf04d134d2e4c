import { db } from '@/helper/Database/database'
import { isDocumentRegistered } from '@/helper/Database/isDocumentRegistered'
import type { DocumentRecord } from '@/type/database'
import { isActive } from './documentKinds'

/** What came back of a sale at this terminal. A sale that has no fiscal key is known by its own id. */
export function findReturns({ iddocument, sale_key }: Pick<DocumentRecord, 'iddocument' | 'sale_key'>) {
  const key = sale_key?.trim()
  const isOfSale = ({ returned_iddocument, fiscal_key_reference }: DocumentRecord) =>
    returned_iddocument === iddocument || (Boolean(key) && fiscal_key_reference?.trim() === key)
  return db.document
    .where('operation')
    .equals('sale-return')
    .filter(row => isOfSale(row) && isActive(row) && isDocumentRegistered(row))
    .toArray()
}
