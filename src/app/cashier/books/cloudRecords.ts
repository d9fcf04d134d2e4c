/** A shift as the Portal tells it, and its conversion into the terminal's records. Dates and numbers may be texts. */

import * as v from 'valibot'
import { parseCloudDate } from '@/helper/Function/dates'
import type { PortalAnswer } from '@/sync/client/PortalClient'
import { INCOMPLETE_ANSWER, requireAnswer } from '@/sync/client/requireAnswer'

const Identity = v.pipe(v.union([v.string(), v.number()]), v.transform(String))
const Text = v.nullish(v.string(), null)
const OptionalIdentity = v.nullish(Identity, null)
const Instant = v.pipe(
  Text,
  v.transform(text => parseCloudDate(text)),
)
const Numeric = v.pipe(v.optional(v.unknown(), null), v.transform(toNumber))
const Amount = v.pipe(
  Numeric,
  v.transform(amount => amount ?? 0),
)
const listOf = <Row extends v.GenericSchema>(row: Row) => v.nullish(v.array(row), [])

const BOOKED = {
  created: Instant,
  updated: Instant,
  idpaymentmethod: Identity,
  paymentmethod_name: v.nullish(v.string(), ''),
  amount: Amount,
}

const CloudCashierSchema = v.object({
  idcashiercontrol: Identity,
  created: Instant,
  opened: Instant,
  iduser: OptionalIdentity,
  user_name: Text,
  cashiercontrolpaymentmethod: listOf(
    v.object({ ...BOOKED, idcashiercontrolpaymentmethod: Identity, operation: v.picklist(['open', 'close']) }),
  ),
  cashiercontrolmovement: listOf(
    v.object({
      ...BOOKED,
      idcashiercontrolmovement: Identity,
      iduser: OptionalIdentity,
      user_name: Text,
      operation: v.string(),
      movetype: v.picklist(['in', 'out']),
      description: Text,
      idcustomerorder: OptionalIdentity,
    }),
  ),
})
export type CloudCashier = v.InferOutput<typeof CloudCashierSchema>

const ConflictSchema = v.object({ devicenumber: OptionalIdentity })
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
  iddocument: Identity,
  documentproduct: listOf(v.looseObject({ iddocumentproduct: Identity })),
  documentpayment: listOf(v.looseObject({})),
})
export type CloudDocument = v.InferOutput<typeof CloudDocumentSchema>

const DocumentsAnswer = v.object({
  cashiercontrol: v.nullish(v.object({ idcashiercontrol: OptionalIdentity })),
  total: Amount,
  document: listOf(CloudDocumentSchema),
})

function readAnswer<Schema extends v.GenericSchema>(schema: Schema, answer: PortalAnswer<unknown>) {
  const result = v.safeParse(schema, requireAnswer(answer).data)
  if (!result.success) throw new Error(INCOMPLETE_ANSWER)
  return result.output
}

export const readOpenedAnswer = (answer: PortalAnswer<unknown>) => readAnswer(OpenedAnswer, answer)
export const readDocumentsAnswer = (answer: PortalAnswer<unknown>) => readAnswer(DocumentsAnswer, answer)

export function toNumber(value: unknown): number | null {
  if (value === null || value === undefined || value === '') return null
  const number = Number(value)
  return Number.isFinite(number) ? number : null
}
