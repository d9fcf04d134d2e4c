/*
 * Checks the splitting of cents, first with worked examples and then with random amounts and
 * weights. The examples fix who gets the odd cent. The properties hold for any split: the shares
 * add up, and each stays close to its exact part or within its cap.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { splitByLargestRemainder, splitWithinCaps } from './splitCents'

/**
 * For 100 over 10, 30 and 20 the whole parts are 16, 50 and 33 with remainders 40, 0 and 20, so
 * the missing cent makes the first 17.
 */
const CASES = [
  {
    name: 'the first of equal lines gets the odd cent',
    amount: 1000,
    weights: [2000, 2000, 2000],
    shares: [334, 333, 333],
  },
  { name: 'the largest remainder gets it first', amount: 100, weights: [10, 30, 20], shares: [17, 50, 33] },
  { name: 'a free line gets nothing', amount: 50, weights: [0, 10], shares: [0, 50] },
  { name: 'lines without any weight share alike', amount: 5, weights: [0, 0, 0], shares: [2, 2, 1] },
  // All three remainders are equal; as fractions in doubles the last would look larger.
  { name: 'on a tie the earlier line gets the cent', amount: 10, weights: [100, 100, 400], shares: [2, 2, 6] },
]
for (const { name, amount, weights, shares } of CASES) {
  test(name, () => expect(splitByLargestRemainder(amount, weights)).toEqual(shares))
}

/**
 * Two such numbers multiplied stay near 4e14, below the 2^53 up to which doubles hold whole
 * numbers exactly.
 */
const cents = fc.integer({ min: 0, max: 20_000_000 })
const weights = fc.array(cents, { minLength: 1, maxLength: 40 })

test('no cent is lost or invented, and no line is a cent off its part', () => {
  fc.assert(
    fc.property(cents, weights, (amount, parts) => {
      const shares = splitByLargestRemainder(amount, parts)
      const total = parts.reduce((sum, part) => sum + part, 0)
      expect(shares.reduce((sum, share) => sum + share, 0)).toBe(amount)
      // Without any weight there is no exact part to compare with, and the division below would
      // give NaN.
      if (total === 0) return
      for (const [index, share] of shares.entries()) {
        expect(Math.abs(share - (amount * (parts[index] ?? 0)) / total)).toBeLessThan(1)
      }
    }),
  )
})

test('a share within caps exceeds none, and what the caps hold is spread whole', () => {
  fc.assert(
    fc.property(fc.integer({ min: -100, max: 20_000_000 }), weights, (amount, caps) => {
      const shares = splitWithinCaps(amount, caps)
      const room = caps.reduce((sum, cap) => sum + cap, 0)
      // A negative amount counts as 0, and one above the caps' sum is cut to that sum.
      expect(shares.reduce((sum, share) => sum + share, 0)).toBe(Math.min(Math.max(amount, 0), room))
      for (const [index, share] of shares.entries()) expect(share).toBeLessThanOrEqual(caps[index] ?? 0)
    }),
  )
})
