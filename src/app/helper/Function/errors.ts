export type ErrorCode =
  'ALREADY_EMITTED' | 'REVIEW_REQUIRED' | 'REMAINING' | 'FINALIZE_FAILED' | 'PORTAL_UNAVAILABLE' | 'CLAIMED_ELSEWHERE'

export interface CodedError extends Error {
  code: ErrorCode
}

/** An error that callers tell apart by its code. */
export function createCodedError(code: ErrorCode, message: string, cause?: unknown): CodedError {
  return Object.assign(new Error(message, { cause }), { code })
}

/** A failure caused by what the operator typed: shown as it is, reported as "low". */
export function validationError(message: string): Error {
  return new Error(message, { cause: 'validation' })
}

/** The message of whatever was thrown. */
export function getErrorMessage(error: unknown): string {
  if (typeof error === 'object' && error !== null && 'message' in error) return String(error.message)
  return String(error)
}

/** An error as a plain record that survives JSON; its own fields win over the standard ones. */
export function serializeError(error: unknown): Record<string, unknown> {
  if (typeof error !== 'object' || error === null) return { message: String(error) }
  const { name, message, stack, cause } = error as Partial<Error>
  return { name, message, stack, cause, ...error }
}

/** Whatever was thrown, as an error. */
export function toError(error: unknown): Error {
  return error instanceof Error ? error : new Error(getErrorMessage(error))
}
