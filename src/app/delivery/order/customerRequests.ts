/** A customer may ask to cancel an order, or for his money back. Both wait for the store's answer. */

import * as v from 'valibot'
import { listOf, parseJsonOrDefault, recordOf, text } from '@/helper/Function/lenientFields'
import type { Food99OrderRecord } from '@/type/database'

const Request = recordOf({ status: text, reasons: listOf(recordOf({ id: text, description: text })) })

/** A request as a row stores it; one that is missing has no status. */
export function parseRequest(request: unknown) {
  return v.parse(Request, parseJsonOrDefault(request, {}))
}

export function hasPendingCancelRequest({ cancelrequest }: Food99OrderRecord): boolean {
  return parseRequest(cancelrequest).status === 'PENDING'
}

export function hasPendingRefundRequest({ refundrequest }: Food99OrderRecord): boolean {
  return parseRequest(refundrequest).status === 'PENDING'
}

/** The stored request with the store's answer in it. */
export function withAnswer(request: string | null | undefined, isAccepted: boolean): string {
  return JSON.stringify({ ...parseJsonOrDefault(request, {}), status: isAccepted ? 'ACCEPTED' : 'DENIED' })
}
