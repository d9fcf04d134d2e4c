import * as v from 'valibot'
import type { AppThunk } from '@/core/store'
import { setLoading } from '@/core/veil/setLoading'
import { db } from '@/helper/Database/database'
import { sumBy } from '@/helper/Function/lists'
import { readPaymentsOnOtherPreSales } from '@/order/portal/readPaymentsOnOtherPreSales'
import {
  describeVoucherUse,
  getUsedValue,
  sumOwnUse,
  withUnsentVoucherUse,
} from '@/payment/records/exchangeVoucherBalance'
import { Amount, Figure, FilledText, readAnswer } from '@/sync/client/answerShapes'
import { type PortalOptions, server } from '@/sync/client/PortalClient'
import type { DocumentRecord } from '@/type/database'
import type { SalePayment } from '@/type/SalePayment'

/** What the payment relies on; the rest of the record stays as it came. */
const VoucherAnswer = v.object({
  document: v.nullish(
    v.looseObject({ iddocument: FilledText, total_document: Figure, exchange_voucher_used_value: Amount }),
    null,
  ),
})

/** How long a return of this checkout waits to hear what the Portal knows of its number. */
const OTHER_CHECKOUTS_MS = 3_000

/** The return of this number as it is stored here, else as the Portal knows it. Zeros are no number. */
export function findExchangeVoucher(documentNumber: string): AppThunk<Promise<DocumentRecord | null>> {
  return async dispatch => {
    if (!Number(documentNumber)) return null
    const stored = await findHere(documentNumber)
    const known = stored ? null : await dispatch(findOnPortal(documentNumber, { redundance: false }))
    const ownReturn = stored ?? (known ? undefined : await findRenumbered(documentNumber))
    return ownReturn ? dispatch(refreshExchangeVoucher(ownReturn)) : known
  }
}

/** The stored return with what other checkouts have taken from its voucher, too. Without the Portal what is known here counts. */
export function refreshExchangeVoucher(stored: DocumentRecord): AppThunk<Promise<DocumentRecord>> {
  return async (dispatch, getState) => {
    const search = findOnPortal(String(stored.document_number), { timeout: OTHER_CHECKOUTS_MS })
    const known = await dispatch(search).catch(() => null)
    if (known?.iddocument !== stored.iddocument) return stored
    const isPaying = getState().SceneSale.paymentList.some(
      ({ iddocumentreturn }) => iddocumentreturn === stored.iddocument,
    )
    const hasMoreHere = getUsedValue(stored) > getUsedValue(known)
    // Another checkout may have given back what it had taken when the voucher was used here last.
    const own = hasMoreHere && !isPaying ? await sumOwnUse(stored) : null
    if (own !== null)
      return { ...stored, ...describeVoucherUse(Math.max(own, getUsedValue(known)), stored.total_document) }
    return {
      ...stored,
      exchange_voucher_used: stored.exchange_voucher_used ?? known.exchange_voucher_used,
      exchange_voucher_used_value: Math.max(getUsedValue(stored), getUsedValue(known)),
    }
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

function findOnPortal(documentnumber: string, options: PortalOptions): AppThunk<Promise<DocumentRecord | null>> {
  return async dispatch => {
    dispatch(setLoading(true))
    try {
      const document = await askPortal(documentnumber, options)
      return document && (await dispatch(withUseOnPreSales(await withUnsentVoucherUse(document))))
    } finally {
      dispatch(setLoading(false))
    }
  }
}

function withUseOnPreSales(voucher: DocumentRecord): AppThunk<Promise<DocumentRecord>> {
  return async (_dispatch, getState) => {
    const isPaidByIt = ({ iddocumentreturn }: SalePayment) => iddocumentreturn === voucher.iddocument
    const used = sumBy(await readPaymentsOnOtherPreSales(getState().SceneSale, isPaidByIt), ({ value }) => value)
    if (used === 0) return voucher
    return { ...voucher, ...describeVoucherUse(getUsedValue(voucher) + used, voucher.total_document) }
  }
}

async function askPortal(documentnumber: string, options: PortalOptions): Promise<DocumentRecord | null> {
  const answer = await server.get('/document/search-exchange-voucher', { documentnumber }, options)
  return readAnswer(VoucherAnswer, answer).document as DocumentRecord | null
}

/** Whether the Portal has a return under this number already; false while it does not answer. */
export async function isReturnOnPortal(documentNumber: string): Promise<boolean> {
  return (await askPortal(documentNumber, { timeout: OTHER_CHECKOUTS_MS }).catch(() => null)) !== null
}
