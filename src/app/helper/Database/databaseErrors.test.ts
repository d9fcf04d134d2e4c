/*
 * Checks which class an error gets from its name, its message and the errors wrapped in it. Each
 * case builds an error and names the expected class, and one loop makes a test of each. A last
 * test covers an error that wraps itself.
 */
import { expect, test } from 'vitest'
import { classifyDatabaseError } from './databaseErrors'

/**
 * Sets the name on the error itself, as database errors carry it, and adds wrapped errors as
 * further fields.
 */
const failure = (name: string, message = '', wrapped: object = {}) =>
  Object.assign(new Error(message), { name, ...wrapped })

/**
 * Some cases fit two classes, and then the order of the classes counts: "timed out" alone would be
 * a time-out, but the version error inside is looked for first.
 */
const CASES = [
  {
    name: 'a wrapped version error decides, whatever is around it',
    error: failure('OpenFailedError', 'timed out', { inner: failure('VersionError') }),
    type: 'version',
  },
  { name: 'a full disk', error: failure('QuotaExceededError'), type: 'storage_full' },
  {
    name: 'a full disk inside a failure with a name of its own shows by its words',
    error: failure('BulkError', 'put failed', { inner: failure('DataError', 'No space left on device') }),
    type: 'storage_full',
  },
  {
    name: 'a closed database',
    error: failure('InvalidStateError', 'The database connection is closing.'),
    type: 'unavailable',
  },
  {
    name: 'an unhandled failure is looked at by its reason',
    error: { reason: failure('DatabaseClosedError') },
    type: 'unavailable',
  },
  { name: 'a time-out', error: failure('Error', 'Operation timed out'), type: 'timeout' },
  { name: 'an aborted write', error: failure('AbortError'), type: 'transient' },
  { name: 'anything else', error: failure('TypeError', 'x is undefined'), type: 'unknown' },
  { name: 'nothing at all', error: null, type: 'unknown' },
]
for (const { name, error, type } of CASES) {
  test(`${name}: ${type}`, () => {
    expect(classifyDatabaseError(error)).toBe(type)
  })
}

test('a chain that bites its own tail ends', () => {
  const error = failure('Error', 'temporary')
  // The walk along the chain stops at an error it has already met; without that it would never
  // end.
  Object.assign(error, { inner: error })
  expect(classifyDatabaseError(error)).toBe('transient')
})
