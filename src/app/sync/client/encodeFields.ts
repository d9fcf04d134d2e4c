import qs from 'qs'

/**
 * A form body: nested records and lists in bracket notation, null as an empty value, absent fields left out. An emptied
 * list travels as null, or it would be dropped and the Portal would keep the old one.
 */
export function encodeForm(fields: Record<string, unknown>): string {
  return qs.stringify(fields, {
    filter: (_key, value) => (Array.isArray(value) && value.length === 0 ? null : value),
  })
}

/** A query: one pair for each field, its value as plain text. */
export function encodeQuery(fields: Record<string, unknown>): string {
  return Object.entries(fields)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(String(value))}`)
    .join('&')
}
