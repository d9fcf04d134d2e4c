import * as v from 'valibot'
import type { PortalAnswer } from '@/sync/client/PortalClient'
import { INCOMPLETE_ANSWER } from '@/sync/client/requireAnswer'

/** The Portal writes ids as texts or as numbers. */
export const PortalText = v.pipe(v.union([v.string(), v.number()]), v.transform(String))
export const DeviceId = v.pipe(PortalText, v.nonEmpty())

/** The body of an answer about devices; fails when it has another shape. */
export function readDeviceAnswer<Schema extends v.GenericSchema>(
  schema: Schema,
  answer: PortalAnswer,
): v.InferOutput<Schema> {
  const result = v.safeParse(schema, answer === true ? null : answer.data)
  if (!result.success) throw new Error(INCOMPLETE_ANSWER)
  return result.output
}
