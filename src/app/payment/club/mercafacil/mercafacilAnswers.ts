/*
 * Parses what Mercafacil sends back, so that callers meet real booleans and empty texts or lists
 * instead of gaps. StartAnswer builds on MessageAnswer and also demands a transaction id, while
 * ApplyAnswer reduces each discount to its bare amount.
 */
import * as v from 'valibot'
import { ClubAmount } from '@/payment/club/callClub'
import { FilledText, Text } from '@/sync/client/answerShapes'

/** The shapes of Mercafacil's answers. */

const Flag = v.pipe(v.optional(v.unknown(), false), v.transform(Boolean))

const Response = v.object({ button: Text, tag: v.nullish(Text, ''), end_message_flow: Flag })
const Message = v.object({
  text: v.nullish(Text, ''),
  input: Flag,
  input_field_identifier: v.nullish(Text),
  responses: v.nullish(v.array(Response), []),
})
export type ClubResponse = v.InferOutput<typeof Response>
export type ClubMessage = v.InferOutput<typeof Message>

/** Any answer may bring something to tell or to ask the operator. */
export const MessageAnswer = v.object({ should_display_message: Flag, message: v.fallback(v.nullish(Message), null) })
export type MessageAnswer = v.InferOutput<typeof MessageAnswer>

/**
 * The spread entries keep the message rules: a malformed message falls back to null without
 * failing the start, but a missing id fails the whole parse.
 */
export const StartAnswer = v.object({ ...MessageAnswer.entries, transaction_id: FilledText })

const Discount = v.pipe(
  v.nullish(v.object({ discount_value: ClubAmount }), {}),
  v.transform(discount => discount.discount_value),
)
/**
 * `loyalty` has no default, so an answer without it is refused.
 */
export const ApplyAnswer = v.object({
  loyalty: v.boolean(),
  absolute: Discount,
  items: v.nullish(v.array(Discount), []),
  payment_discount: Discount,
  printer_lines: v.nullish(v.array(v.unknown())),
})
