/** The pieces that the Portal's answers about orders are checked with. Numbers may come as texts, and texts as numbers. */

import * as v from 'valibot'
import { parseNumber } from '@/helper/Function/numbers'
import { INCOMPLETE_ANSWER } from '@/sync/client/requireAnswer'

export const Text = v.pipe(v.union([v.string(), v.number()]), v.transform(String))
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

export function read<Shape extends v.GenericSchema>(shape: Shape, data: unknown, failure = INCOMPLETE_ANSWER) {
  const result = v.safeParse(shape, data)
  if (!result.success) throw new Error(failure)
  return result.output as v.InferOutput<Shape>
}
