/**
 * Sorts a failed request into one of four classes by its code, response and message; the first
 * match wins, so a timeout of the client comes before a response, and a response before any sign
 * of a broken connection.
 */
export type RequestErrorClass = 'terminal_timeout' | 'http_error' | 'network_error' | 'unknown_error'

const NETWORK_CODES = new Set([
  'ERR_NETWORK',
  'ENOTFOUND',
  'EAI_AGAIN',
  'ECONNREFUSED',
  'ECONNRESET',
  'ETIMEDOUT',
  'ERR_INTERNET_DISCONNECTED',
])

/** Who failed a request: this terminal's patience, the other side, or the way there. */
export function classifyRequestError(error: unknown): RequestErrorClass {
  // Anything may have been thrown: null becomes an empty object, which ends as `unknown_error`
  // unless the browser is offline.
  const { code, response, message } = (error ?? {}) as { code?: unknown; response?: unknown; message?: unknown }
  if (code === 'ECONNABORTED') return 'terminal_timeout'
  if (response) return 'http_error'
  if (message === 'Network Error' || NETWORK_CODES.has(String(code)) || navigator.onLine === false)
    return 'network_error'
  return 'unknown_error'
}
