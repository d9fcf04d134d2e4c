import { getErrorMessage } from '@/helper/Function/errors'
import { reportCaughtError } from '@/helper/Function/report/reportError'
import { findDocumentsOfAttempt } from '@/sale/state/saleAttempt'
import { readSavedSale } from '@/sale/state/savedSale'
import type { TefConfirmationFilter } from '@/tef/siTef/finalizeSiTefPendingTransactions'
import { markSaleRecordDue, readSaleRecord } from '@/tef/siTef/fiscalRecords'
import { findRegisteredTefPayment } from './findRegisteredTefPayment'

/**
 * At start-up: tells the open SiTef transaction that pays a stored sale or budget, which is confirmed, from the others,
 * which are undone. Null when there is none to confirm.
 */
export async function getSiTefBootConfirmationFilter(): Promise<TefConfirmationFilter | null> {
  // Read at once: the restored sale may be emptied while this looks into the database.
  const sale = readSavedSale()
  const coupon = readSaleRecord()?.CupomFiscal
  try {
    if (!sale || !coupon) return null
    const ignoreDocument = sale.budgetOringinId ?? null
    const isStored =
      (await findRegisteredTefPayment(sale.paymentList ?? [], { ignoreDocument })) !== null ||
      // A Pix is not found by its number, nor a sale that still waits for its own and is just being finished.
      (await findDocumentsOfAttempt({ saleAttemptId: sale.saleAttemptId ?? null })).length > 0
    if (!isStored) return null
    // The library may be out of reach now, and the next start would find no proof that the sale is stored.
    await markSaleRecordDue()
    return transaction => String(transaction.CupomFiscal) === String(coupon)
  } catch (error) {
    reportCaughtError('medium', 'tef-boot-confirmation', getErrorMessage(error), error)
    return null
  }
}
