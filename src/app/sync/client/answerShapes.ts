/** The pieces that answers are checked with. Numbers may come as texts, and texts as numbers. */

import * as v from 'valibot'
import { parseNumber } from '@/helper/Function/numbers'
import type { PortalAnswer } from './PortalClient'
import { INCOMPLETE_ANSWER } from './requireAnswer'

export const Text = v.pipe(v.union([v.string(), v.number()]), v.transform(String))
/** An id, or whatever else must be there. */
export const FilledText = v.pipe(Text, v.nonEmpty())
export const OptionalText = v.nullish(Text, null)
export const Figure = v.pipe(
  v.union([v.string(), v.number()]),
  v.transform(value => parseNumber(value) ?? Number.NaN),
  v.number(),
)
export const Amount = v.pipe(
  v.optional(v.unknown(), 0),
  v.transform(value => parseNumber(value) ?? 0),
)

/** What was answered, once it has the shape that the caller relies on. */
export function read<Shape extends v.GenericSchema>(shape: Shape, data: unknown, failure = INCOMPLETE_ANSWER) {
  const result = v.safeParse(shape, data)
  if (!result.success) throw new Error(failure)
  return result.output as v.InferOutput<Shape>
}

/** The same of a whole answer; a request that was not sent because an equal one is under way has none. */
export function readAnswer<Shape extends v.GenericSchema>(shape: Shape, answer: PortalAnswer, failure?: string) {
  return read(shape, answer === true ? null : answer.data, failure)
}
