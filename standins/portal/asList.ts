import type { Row } from './tables'

/** A list as the form decoder leaves it: a long one comes as a record of its positions. */
export function asList<Item = Row>(value: unknown): Item[] {
  if (Array.isArray(value)) return value
  return value && typeof value === 'object' ? Object.values(value) : []
}
