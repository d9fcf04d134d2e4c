import * as v from 'valibot'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { db } from '@/helper/Database/database'
import { sumBy } from '@/helper/Function/lists'
import { readUncountedPayments } from '@/payment/records/readUncountedPayments'
import { describeVoucherUse, getUsedValue } from '@/payment/records/voucherFields'
import { Amount, Figure, FilledText, readAnswer } from '@/sync/client/answerShapes'
import { server } from '@/sync/client/PortalClient'
import type { DocumentRecord } from '@/type/database'

/** What the payment relies on; the rest of the record stays as it came. */
const VoucherAnswer = v.object({
  document: v.nullish(
    v.looseObject({ iddocument: FilledText, total_document: Figure, exchange_voucher_used_value: Amount }),
    null,
  ),
})

/** The longest that a customer waits to hear what the Portal knows of his voucher. */
const LIMIT_MS = 8_000

/** The return of this number as it is stored here, else as the Portal knows it. Zeros are no number. */
export function findExchangeVoucher(documentNumber: string): AppThunk<Promise<DocumentRecord | null>> {
  return async dispatch => {
    if (!Number(documentNumber)) return null
    const stored = await findHere(documentNumber)
    const known = stored ? null : await dispatch(findOnPortal(documentNumber))
    const ownReturn = stored ?? (known ? undefined : await findRenumbered(documentNumber))
    return ownReturn ? dispatch(refreshExchangeVoucher(ownReturn)) : known
  }
}

/** The stored return with what other checkouts have taken from its voucher, too. Without the Portal what is known here counts. */
export function refreshExchangeVoucher(stored: DocumentRecord): AppThunk<Promise<DocumentRecord>> {
  return async dispatch => {
    const known = await dispatch(findOnPortal(String(stored.document_number))).catch(() => null)
    if (known?.iddocument !== stored.iddocument) return stored
    const used = Math.max(getUsedValue(stored), getUsedValue(known))
    return { ...stored, ...describeVoucherUse(used, stored.total_document) }
  }
}

/** The number as it stands on the coupon, with or without its leading zeros. */
async function findHere(documentNumber: string): Promise<DocumentRecord | undefined> {
  const returns = db.document.where('operation').equals('sale-return')
  return returns.filter(({ document_number }) => Number(document_number) === Number(documentNumber)).first()
}

/** A return with NF-e may have been printed in contingency, before the tax office gave it another number. */
async function findRenumbered(documentNumber: string): Promise<DocumentRecord | undefined> {
  const printed = await db.fiscalreservation.where('document_number').equals(Number(documentNumber)).toArray()
  const documents = await db.document.bulkGet(printed.map(({ iddocument }) => iddocument ?? ''))
  return documents.find(document => document?.operation === 'sale-return')
}

/** The voucher as the Portal knows it, with what it has paid here in sales and on comandas that the Portal does not count yet. */
function findOnPortal(documentnumber: string): AppThunk<Promise<DocumentRecord | null>> {
  return async (dispatch, getState) => {
    dispatch(setLoading(true))
    try {
      const voucher = await askPortal(documentnumber)
      if (!voucher) return null
      const uncounted = await readUncountedPayments(
        getState().SceneSale,
        ({ iddocumentreturn }) => iddocumentreturn === voucher.iddocument,
      )
      const isClosed = uncounted.some(({ exchange_voucher_closed }) => exchange_voucher_closed === 1)
      const used = isClosed ? voucher.total_document : getUsedValue(voucher) + sumBy(uncounted, ({ value }) => value)
      return { ...voucher, ...describeVoucherUse(used, voucher.total_document) }
    } finally {
      dispatch(setLoading(false))
    }
  }
}

async function askPortal(documentnumber: string): Promise<DocumentRecord | null> {
  const answer = await server.get('/document/search-exchange-voucher', { documentnumber }, { timeout: LIMIT_MS })
  return readAnswer(VoucherAnswer, answer).document as DocumentRecord | null
}

/** Whether the Portal has a return under this number already; false while it does not answer. */
export async function isReturnOnPortal(documentNumber: string): Promise<boolean> {
  return (await askPortal(documentNumber).catch(() => null)) !== null
}
