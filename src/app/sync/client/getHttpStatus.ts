/** The HTTP status of a failed call, whether the Portal refused with words (cause "http-409") or without. */
export function getHttpStatus(error: unknown): number | null {
  if (typeof error !== 'object' || error === null) return null
  const { cause, response } = error as { cause?: unknown; response?: { status?: unknown } }
  const fromCause = typeof cause === 'string' ? /^http-(\d+)$/.exec(cause)?.[1] : undefined
  return Number(fromCause ?? response?.status) || null
}
