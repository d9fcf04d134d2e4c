/** A shift as the Portal tells it, and its conversion into the terminal's records. Dates and numbers may be texts. */

import * as v from 'valibot'
import { parseCloudDate } from '@/helper/Function/dates'
import { OptionalText, read, Text } from '@/sync/client/answerShapes'
import type { PortalAnswer } from '@/sync/client/PortalClient'
import { requireAnswer } from '@/sync/client/requireAnswer'

const Words = v.nullish(v.string(), null)
const Instant = v.pipe(
  Words,
  v.transform(text => parseCloudDate(text)),
)
const Numeric = v.pipe(v.optional(v.unknown(), null), v.transform(toNumber))
const Amount = v.pipe(
  Numeric,
  v.transform(amount => amount ?? 0),
)
/**
 * The id of a user or a payment method, as text or number. The tables of both keep it as the Portal gives it:
 * converted, it would not be found there.
 */
const Identity = v.custom<string>(value => typeof value === 'string' || typeof value === 'number')
const listOf = <Row extends v.GenericSchema>(row: Row) => v.nullish(v.array(row), [])

const BOOKED = {
  created: Instant,
  updated: Instant,
  idpaymentmethod: Identity,
  paymentmethod_name: v.nullish(v.string(), ''),
  amount: Amount,
}

const CloudCashierSchema = v.object({
  idcashiercontrol: Text,
  created: Instant,
  opened: Instant,
  iduser: v.nullish(Identity, null),
  user_name: Words,
  earlierDocuments: v.fallback(v.optional(v.array(Text)), undefined),
  cashiercontrolpaymentmethod: listOf(
    v.object({ ...BOOKED, idcashiercontrolpaymentmethod: Text, operation: v.picklist(['open', 'close']) }),
  ),
  cashiercontrolmovement: listOf(
    v.object({
      ...BOOKED,
      idcashiercontrolmovement: Text,
      iduser: v.nullish(Identity, null),
      user_name: Words,
      operation: v.string(),
      movetype: v.picklist(['in', 'out']),
      description: Words,
      idcustomerorder: OptionalText,
    }),
  ),
})
export type CloudCashier = v.InferOutput<typeof CloudCashierSchema>

const ConflictSchema = v.object({ devicenumber: OptionalText })
export type IdentityConflict = v.InferInput<typeof ConflictSchema>

/** The Portal says "no cashier" with null, an empty list or a record without identity. */
const NoCashier = v.pipe(
  v.union([v.literal(false), v.object({ idcashiercontrol: v.nullish(v.literal('')) })]),
  v.transform(() => null),
)

const OpenedAnswer = v.object({
  conflict: v.nullish(v.union([v.literal(false), ConflictSchema])),
  cashiercontrol: v.nullish(v.union([NoCashier, CloudCashierSchema])),
})

const CloudDocumentSchema = v.looseObject({
  iddocument: Text,
  documentproduct: listOf(v.looseObject({ iddocumentproduct: Text })),
  documentpayment: listOf(v.looseObject({})),
})
export type CloudDocument = v.InferOutput<typeof CloudDocumentSchema>

const DocumentsAnswer = v.object({
  cashiercontrol: v.nullish(v.object({ idcashiercontrol: OptionalText })),
  total: Amount,
  document: listOf(CloudDocumentSchema),
})

export const readOpenedAnswer = (answer: PortalAnswer<unknown>) => read(OpenedAnswer, requireAnswer(answer).data)
export const readDocumentsAnswer = (answer: PortalAnswer<unknown>) => read(DocumentsAnswer, requireAnswer(answer).data)

export function toNumber(value: unknown): number | null {
  if (value === null || value === undefined || value === '') return null
  const number = Number(value)
  return Number.isFinite(number) ? number : null
}
