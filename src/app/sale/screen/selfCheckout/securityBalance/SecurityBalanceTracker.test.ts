/*
 * Plays carts, scale readings and releases into a SecurityBalanceTracker and checks the status in
 * which it holds the sale. The table of cases shares one runner, which feeds the steps in order to
 * a fresh tracker; shared step lists build the common beginnings. Two more tests look at the final
 * weighing, which has a method of its own.
 */
import { expect, test } from 'vitest'
import { makeLine } from '@/sale/engine/openTestSale'
import type { SaleProduct } from '@/type/SaleProduct'
import { SecurityBalanceTracker } from './SecurityBalanceTracker'

const TOLERANCE = 15
/**
 * The weight makes the id, so the same weight in two carts is the same line over time. Two lines
 * in one cart need different weights, as 500 and 510 have below.
 */
const tracked = (securityweight: number, quantity = 1) =>
  makeLine({ internal_uuid: `${securityweight} g`, securityweight, securityweightcheck: 1, quantity })
const LOOSE = makeLine({ internal_uuid: 'loose' })
const TWO_LOOSE = [LOOSE, makeLine({ internal_uuid: 'loose too' })]
const thrice = (grams: number) => [grams, grams, grams]

/** A cart as it is from now on, a reading, or an attendant's release. */
type Step = SaleProduct[] | number | 'release'

/**
 * Readings are always played as while shopping, since a lighter bag raises no removal alarm
 * otherwise.
 */
function play(steps: Step[]) {
  const tracker = new SecurityBalanceTracker()
  for (const step of steps) {
    if (step === 'release') tracker.release()
    else if (Array.isArray(step)) tracker.followCart(step, TOLERANCE)
    else tracker.hearReading(step, true, TOLERANCE)
  }
  return tracker
}

const KILO: Step[] = [[tracked(1000)], 1000]
const KILO_AND_HALF: Step[] = [...KILO, [tracked(1000), tracked(500)]]
const ONE_LEFT: Step[] = [[tracked(1000)], ...thrice(1000)]
const TWO_JARS: Step[] = [[tracked(300, 2)], 600]

/**
 * With 15 % tolerance, 1000 g bagged and 500 g pending give a target of 1500 and limits of 1275
 * and 1725. One of two 300 g jars leaving the cart lowers the confirmed weight to 300; half a jar,
 * 150, plus 15 % of the jar that left, 45, may then be missing, so 105 passes and 104 doesn't. A
 * null hold means no alarm and nothing waiting to be bagged.
 */
const CASES: [name: string, steps: Step[], hold: string | null][] = [
  ['a reading at the lower limit is good', [...KILO_AND_HALF, 1275], null],
  ['a reading at the upper limit is good', [...KILO_AND_HALF, 1725], null],
  ['two wrong readings still wait', [...KILO_AND_HALF, 1274, 1726], 'GRACE'],
  ['the third calls an attendant', [...KILO_AND_HALF, ...thrice(1274)], 'MISMATCH'],
  ['the right weight does not send him away', [...KILO_AND_HALF, ...thrice(1274), 1500], 'MISMATCH'],
  ['light goods have 20 g of room', [[tracked(50)], 30], null],
  ['what was never bagged may leave the cart', [...KILO_AND_HALF, [tracked(1000)]], null],
  ['extra weight is an alarm', [...KILO, ...thrice(1151)], 'MISMATCH'],
  ['a good reading starts the count anew', [...KILO, 1151, 1151, 1150, 1151], null],
  ['half the lightest item may be missing', [...TWO_JARS, ...thrice(450)], null],
  ['more may not', [...TWO_JARS, ...thrice(449)], 'REMOVED'],
  ['putting it back needs nobody', [...TWO_JARS, ...thrice(449), 450], null],
  ['a unit that left the cart widens the limit', [...TWO_JARS, [tracked(300)], ...thrice(105)], null],
  ['bagged one by one, too', [[tracked(300)], 300, ...TWO_JARS, [tracked(300)], ...thrice(105)], null],
  ['but not for ever more', [...TWO_JARS, [tracked(300)], ...thrice(104)], 'REMOVED'],
  ['goods of unknown weight move the reference', [...KILO, [tracked(1000), LOOSE], 1800, ...thrice(1800)], null],
  ['however slowly they are bagged', [[LOOSE], ...thrice(0), ...thrice(800)], null],
  ['one after the other', [[LOOSE], TWO_LOOSE, 0, ...thrice(800), ...thrice(1300)], null],
  ['or behind a tracked line', [[LOOSE], [LOOSE, tracked(1000)], 1000, ...thrice(1500)], null],
  ['but they explain no more than themselves', [[LOOSE], 800, ...thrice(1300)], 'MISMATCH'],
  ['beside them a tracked line needs 85 %', [[tracked(1000), LOOSE], 849], 'GRACE'],
  ['and has no upper limit', [[tracked(1000), LOOSE], 3000], null],
  [
    'what a guest left out calls the attendant once, and not again when it leaves the cart',
    [...KILO, [tracked(1000), tracked(250)], ...thrice(1000), 'release', ...ONE_LEFT],
    null,
  ],
  ['nor does the second of two', [...KILO, [tracked(1000, 2)], ...thrice(1000), 'release', ...ONE_LEFT], null],
  [
    'after goods were let out of the bags, another line of their weight leaves without an alarm',
    [
      [tracked(1000), tracked(500), tracked(510)],
      2010,
      ...thrice(1510),
      'release',
      [tracked(1000), tracked(500)],
      ...thrice(1000),
    ],
    null,
  ],
  ['after one left, no weight proves anything', [[LOOSE], 400, [tracked(1000)], ...thrice(1400)], 'MISMATCH'],
]
test.each(CASES)('%s', (_name, steps, hold) => {
  expect(play(steps).hold).toBe(hold && `STATUS_SECURITY_BALANCE_${hold}`)
})

test('the final check changes nothing, and its release tells what was weighed', () => {
  const tracker = play(KILO)
  expect(tracker.checkFinalWeight(1150, TOLERANCE)).toBe(true)
  // The reference is still 1000, with an upper limit of 1150. Had the check before taken 1150 as
  // the new reference, 1151 would pass.
  expect(tracker.checkFinalWeight(1151, TOLERANCE)).toBe(false)
  expect(tracker.release()).toEqual({ expectedWeight: 1000, actualWeight: 1151, finalCheck: true, suspectItems: [] })
  // The release made the last reading, 1151, the new reference.
  expect([tracker.hold, tracker.target]).toEqual([null, 1151])
  expect(tracker.checkFinalWeight(null, TOLERANCE)).toBe(false)
})

test('goods of unknown weight may come into the bags just before the final check', () => {
  const tracker = play([...KILO, [tracked(1000), LOOSE], 1000])
  // The loose line is in the cart but the scale hasn't shown it yet, so there is no upper limit;
  // 85 % of 1000, 850, is still needed.
  expect([1800, 1000, 849].map(grams => tracker.checkFinalWeight(grams, TOLERANCE))).toEqual([true, true, false])
})
