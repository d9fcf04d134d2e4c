/** Fields of a record from outside. One that is missing or mistyped reads as empty, so that the rest can be used. */

import * as v from 'valibot'
import { isRecord, parseJson } from '@/helper/Function/json'

const written = v.pipe(
  v.union([v.string(), v.number()]),
  v.transform(value => String(value).trim()),
)

/** Text that must be there; a number counts as its digits. */
export const filledText = v.pipe(written, v.nonEmpty())
export const text = v.fallback(written, '')
export const textOrNull = v.fallback(v.nullable(filledText), null)

/** A number that must be there; it may be written as text. */
export const numeric = v.pipe(filledText, v.transform(Number), v.finite())
export const number = v.fallback(numeric, 0)
export const numberOrNull = v.fallback(v.nullable(numeric), null)

export const flag = v.fallback(v.boolean(), false)

export function listOf<Item extends v.GenericSchema>(item: Item) {
  return v.fallback(v.array(item), () => [])
}

/** Every one of its fields must be lenient too. */
export function recordOf<Entries extends v.ObjectEntries>(entries: Entries) {
  const record = v.object(entries)
  return v.fallback(record, () => v.parse(record, {}))
}

/** A record as it is stored in a row (JSON text) or as it came; the fallback for whatever else. */
export function parseJsonOrDefault<Fallback>(value: unknown, fallback: Fallback): Record<string, unknown> | Fallback {
  const parsed = typeof value === 'string' ? parseJson(value) : value
  return isRecord(parsed) ? parsed : fallback
}
