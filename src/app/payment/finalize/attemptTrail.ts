/** What stays known of how a sale came about: the lines taken off it, the supervisors' releases, and how it ended. */

import { db } from '@/helper/Database/database'
import { readUntilChanged } from '@/helper/Database/readUntilChanged'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { getErrorMessage } from '@/helper/Function/errors'
import { parseJson } from '@/helper/Function/json'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { roundDecimals } from '@/helper/Function/numbers'
import { reportCaughtError, reportError } from '@/helper/Function/report/reportError'
import { toIsoTime } from '@/sale/state/saleAttempt'
import { makeSaleLiveEvent, queueSaleLiveEvents } from '@/sale/state/saleLiveEvents'
import { type CancelledItem, type DocumentRecord, SYNCHRONIZATION_SENT, SYNCHRONIZATION_WAITING } from '@/type/database'
import type { SceneSaleState } from '@/type/SceneSale'
import { OPERATION_SALE, type SaleOperation } from '@/type/sale'

/** A release may be recorded before the sale's first line is. */
const ATTEMPT_LEAD_MS = 5 * 60 * 1000

/**
 * Joins the cancelled lines still in the product list with the removed ones, in that order. A line
 * without internal_uuid gets a new random id on each call, so building the same sale twice gives
 * that line two different ids. total_item ignores discount and surcharge: price 10 times quantity
 * 2 with a discount of 3 gives 20, and the 3 stays in total_discount.
 */
export function cancelledItemsOfSale({ productList, removedProductList }: SceneSaleState): CancelledItem[] {
  return [...productList.filter(line => line.cancelled), ...removedProductList].map(line => ({
    id: line.internal_uuid || crypto.randomUUID(),
    idproduct: line.idproduct,
    product_code: line.product_code,
    product_name: line.product_name,
    unit: line.product_unit || line.unit || null,
    quantity: line.quantity,
    original_price: line.price,
    price: line.price,
    total_discount: line.total_discount ?? 0,
    total_surcharge: line.total_surcharge ?? 0,
    total_item: roundDecimals(line.price * line.quantity, 2),
    registered_at: toIsoTime(line.registered_at),
    entry_method: line.entry_method ?? null,
    cancelled_at: toIsoTime(line.cancelled_at),
    cancellation_user: line.cancelled_by ?? null,
  }))
}

/**
 * Gives the ids of the suspicious actions whose details carry this attempt's id. A failed read is
 * reported and answered with an empty list, so buildDocument still gets its record.
 */
export async function saleAttemptActionIds({ saleAttemptId, saleStartedAt }: SceneSaleState): Promise<string[]> {
  if (!saleAttemptId || !saleStartedAt) return []
  try {
    // The date only narrows the read: a sale started at 10:00 looks at actions from 09:55 on. The
    // attempt id in the details does the real picking below.
    const since = new Date(Number(new Date(saleStartedAt)) - ATTEMPT_LEAD_MS)
    const read = () => db.suspiciousaction.where('created').aboveOrEqual(since).toArray()
    const actions = await readUntilChanged('actionsOfSale', ['suspiciousaction'], read, since.toISOString())
    return actions
      .filter(({ details }) => parseJson<{ sale_attempt_id?: string }>(details)?.sale_attempt_id === saleAttemptId)
      .map(action => action.idsuspiciousaction)
  } catch (error) {
    reportError('low', 'sale-attempt-actions', getErrorMessage(error))
    return []
  }
}

/** The live feed of the store learns how the attempt ended; without a document, it came to nothing. */
export function queueSaleEndEvent(
  { saleAttemptId, saleStartedAt }: SceneSaleState,
  operation: SaleOperation,
  document: DocumentRecord | null,
): void {
  // Only a plain sale with an attempt id and a start time is announced; returns and budgets leave
  // here without an event.
  const startedAt = toIsoTime(saleStartedAt)
  if (operation !== OPERATION_SALE || !saleAttemptId || !startedAt) return
  try {
    queueSaleLiveEvents([
      makeSaleLiveEvent(
        document ? 'sale_finished' : 'sale_cancelled',
        { id: saleAttemptId, startedAt },
        {
          iduser: getLoggedUser()?.iduser ?? null,
          created: trustedNow(),
          saleTotal: document?.total_document ?? null,
          documentNumber: document?.document_number ?? null,
        },
      ),
    ])
  } catch (error) {
    // Nothing is thrown on, so the caller carries on as if the event had been queued.
    console.error('Fim da venda não avisado ao acompanhamento ao vivo:', error)
  }
}

/** A weight that a supervisor released is traced to the coupon it ended in. */
export async function linkLabelWeightReleases(sale: SceneSaleState, document: DocumentRecord): Promise<void> {
  // The sale and the document may both name the same release; the set keeps each id once.
  const ids = [...new Set([...sale.labelWeightReleaseActionIds, ...(document.suspicious_action_ids ?? [])])]
  if (!ids.length || document.operation !== 'sale' || !document.document_number) return
  const { iddocument, document_number: documentNumber, terminal_number: terminalNumber } = document
  try {
    // Records already sent are skipped by the filter, so their details stay as they were.
    await db.suspiciousaction
      .where('idsuspiciousaction')
      .anyOf(ids)
      .filter(action => action.synchronization !== SYNCHRONIZATION_SENT)
      .modify(action => {
        // The old details are spread first and kept, while the three document fields come last and
        // replace earlier ones of the same name. The record is then set to waiting.
        const details = { ...parseJson<object>(action.details), iddocument, documentNumber, terminalNumber }
        Object.assign(action, { details: JSON.stringify(details), synchronization: SYNCHRONIZATION_WAITING })
      })
  } catch (error) {
    reportCaughtError('medium', 'label-weight-release-link', getErrorMessage(error), error)
  }
}
