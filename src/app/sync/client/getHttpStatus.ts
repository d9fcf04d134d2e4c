type Answer = { status?: unknown } | null | undefined

/** The HTTP status of a failed call: the client has the answer, or the cause is the answer or names it ("http-409"). */
export function getHttpStatus(error: unknown): number | null {
  if (typeof error !== 'object' || error === null) return null
  const { cause, response } = error as { cause?: unknown; response?: Answer }
  const fromCause = typeof cause === 'string' ? /^http-(\d+)$/.exec(cause)?.[1] : (cause as Answer)?.status
  return Number(fromCause ?? response?.status) || null
}
