/*
 * Replaces the random source with a fixed list of draws, so that the codes can be foretold.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { generateNumericCode } from './generateNumericCode'

afterEach(() => vi.restoreAllMocks())

test('the code keeps its leading zeros, and none is likelier than another', () => {
  // Two calls use up three draws: the second call takes 4,293,000,042, whose rest by a million is
  // 42.
  const draws = [2 ** 32 - 1, 7, 4_293_000_042]
  vi.spyOn(crypto, 'getRandomValues').mockImplementation(values => {
    if (values instanceof Uint32Array) values[0] = draws.shift() ?? 0
    return values
  })
  // The first draw lies in the incomplete last million.
  expect([generateNumericCode(), generateNumericCode()]).toEqual(['000007', '000042'])
})
