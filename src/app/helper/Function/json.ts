/** Reads JSON text; the fallback for empty, missing or unreadable text. */
export function parseJson<Value = unknown>(text: string | null | undefined): Value | null
export function parseJson<Value>(text: string | null | undefined, fallback: Value): Value
export function parseJson(text: string | null | undefined, fallback: unknown = null): unknown {
  if (!text) return fallback
  try {
    return JSON.parse(text)
  } catch {
    return fallback
  }
}

export function isJson(text: string): boolean {
  try {
    JSON.parse(text)
    return true
  } catch {
    return false
  }
}

/** A deep copy made through JSON text: dates become text, functions and absent values are dropped. */
export function deepClone<Value>(value: Value): Value {
  return value === undefined ? value : JSON.parse(JSON.stringify(value))
}

/** JSON text in which every object met a second time, in a cycle or not, is written as "[Circular]". */
export function safeStringify(value: unknown, indentation = 0): string {
  const seen = new WeakSet<object>()
  return JSON.stringify(
    value,
    (_key, part) => {
      if (typeof part !== 'object' || part === null) return part
      if (seen.has(part)) return '[Circular]'
      seen.add(part)
      return part
    },
    indentation,
  )
}

const MAX_JSON_LAYERS = 10

/** Unwraps a plain object that may have become JSON text several times over; null when there is none or it is empty. */
export function parseJsonObject(value: unknown): Record<string, unknown> | null {
  let unwrapped = value
  for (let layer = 0; layer < MAX_JSON_LAYERS && typeof unwrapped === 'string'; layer++)
    unwrapped = parseJson(unwrapped)
  const isFilledObject =
    typeof unwrapped === 'object' &&
    unwrapped !== null &&
    !Array.isArray(unwrapped) &&
    Object.keys(unwrapped).length > 0
  return isFilledObject ? (unwrapped as Record<string, unknown>) : null
}

/** The same object as JSON text, written once. */
export function normalizeJsonObject(value: unknown): string | null {
  const object = parseJsonObject(value)
  return object && JSON.stringify(object)
}

/** Whether parsed JSON is an object with keys: not null, not a list, not a plain value. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}
