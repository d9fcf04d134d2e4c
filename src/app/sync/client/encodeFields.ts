/**
 * A form body: nested records and lists in bracket notation, null as an empty value, absent fields left out. An emptied
 * list travels as null, or it would be dropped and the Portal would keep the old one; so does a date that is none, or the
 * whole request would fail.
 */
export function encodeForm(fields: object): string {
  return Object.entries(fields)
    .flatMap(([name, value]) => listPairs(name, value))
    .join('&')
}

/** A query: one pair for each field, its value as plain text. */
export function encodeQuery(fields: Record<string, unknown>): string {
  return Object.entries(fields)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(String(value))}`)
    .join('&')
}

function listPairs(name: string, value: unknown): string[] {
  if (value === undefined) return []
  if (value === null || isSentAsNull(value)) return [`${encodeText(name)}=`]
  if (value instanceof Date) return [`${encodeText(name)}=${encodeText(value.toISOString())}`]
  if (typeof value !== 'object') return [`${encodeText(name)}=${encodeText(String(value))}`]
  return Object.entries(value).flatMap(([key, part]) => listPairs(`${name}[${key}]`, part))
}

function isSentAsNull(value: unknown): boolean {
  return Array.isArray(value) ? value.length === 0 : value instanceof Date && Number.isNaN(value.getTime())
}

function encodeText(text: string): string {
  // A text that was cut inside an emoji would make encodeURIComponent fail, and with it the request.
  return encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\uFFFD')).replace(
    /[!'()*]/g,
    sign => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`,
  )
}
