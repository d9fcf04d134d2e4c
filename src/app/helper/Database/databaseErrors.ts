import { isAbortedWriteError, isStorageFullError } from './storageErrors'

export const DATABASE_ERROR_TYPE = {
  VERSION: 'version',
  STORAGE_FULL: 'storage_full',
  UNAVAILABLE: 'unavailable',
  TIMEOUT: 'timeout',
  TRANSIENT: 'transient',
  UNKNOWN: 'unknown',
} as const
export type DatabaseErrorType = (typeof DATABASE_ERROR_TYPE)[keyof typeof DATABASE_ERROR_TYPE]

interface ErrorParts {
  name?: unknown
  message?: unknown
  inner?: unknown
  reason?: unknown
}

const partsOf = (error: unknown): ErrorParts => (typeof error === 'object' && error !== null ? error : {})

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '')

/** The message in lower case, to look for words that browsers write in different cases. */
const messageOf = (error: unknown): string =>
  (typeof error === 'string' ? error : textOf(partsOf(error).message)).toLowerCase()

/** An unhandled failure arrives as an event whose `reason` is the error itself. */
const causeOf = (error: unknown): unknown => partsOf(error).reason || error

const containsOne = (text: string, words: readonly string[]) => words.some(word => text.includes(word))

/** The stored database was written by a newer version of the program. */
export function isDatabaseVersionError(error: unknown): boolean {
  const cause = causeOf(error)
  return partsOf(cause).name === 'VersionError' || messageOf(cause).includes('less than the existing version')
}

export function isDatabaseClosedError(error: unknown): boolean {
  const cause = causeOf(error)
  return (
    partsOf(cause).name === 'DatabaseClosedError' ||
    containsOne(messageOf(cause), ['connection is closing', 'database is closed', 'database has been closed'])
  )
}

export function isDatabaseUnavailableError(error: unknown): boolean {
  return (
    isDatabaseVersionError(error) ||
    isDatabaseClosedError(error) ||
    messageOf(causeOf(error)).includes('internal error opening backing store')
  )
}

const isTimeoutError = (error: unknown) =>
  partsOf(error).name === 'TimeoutError' ||
  containsOne(messageOf(error), ['timeout', 'time out', 'timed out', 'timedout'])

const TRANSIENT_WORDS = ['temporary', 'temporarily', 'try again', 'blocked', 'busy', 'transient', 'invalidstate']

const isTransientError = (error: unknown) =>
  isAbortedWriteError(error) || containsOne(messageOf(error), TRANSIENT_WORDS)

const CLASSES: readonly [DatabaseErrorType, (error: unknown) => boolean][] = [
  [DATABASE_ERROR_TYPE.VERSION, isDatabaseVersionError],
  [DATABASE_ERROR_TYPE.STORAGE_FULL, isStorageFullError],
  [DATABASE_ERROR_TYPE.UNAVAILABLE, isDatabaseUnavailableError],
  [DATABASE_ERROR_TYPE.TIMEOUT, isTimeoutError],
  [DATABASE_ERROR_TYPE.TRANSIENT, isTransientError],
]

/** The first class that any error of the chain belongs to: a wrapped version error decides, whatever is around it. */
export function classifyDatabaseError(error: unknown): DatabaseErrorType {
  const chain = errorChain(error)
  return CLASSES.find(([, matches]) => chain.some(matches))?.[0] ?? DATABASE_ERROR_TYPE.UNKNOWN
}

const PASSING: readonly DatabaseErrorType[] = [
  DATABASE_ERROR_TYPE.STORAGE_FULL,
  DATABASE_ERROR_TYPE.TIMEOUT,
  DATABASE_ERROR_TYPE.TRANSIENT,
]

/** The disk is full, slow or busy. The data are sound: a restored copy would mend nothing and lose the latest sales. */
export function isPassingDatabaseError(error: unknown): boolean {
  return PASSING.includes(classifyDatabaseError(error))
}

/** The error, what it wraps, what that wraps, each once. */
function errorChain(error: unknown): unknown[] {
  const chain = new Set<unknown>()
  for (let current = error; current && !chain.has(current); ) {
    chain.add(current)
    const { inner, reason } = partsOf(current)
    current = inner || reason
  }
  return [...chain]
}
