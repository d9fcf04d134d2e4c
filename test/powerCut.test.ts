/** The plug is pulled again and again while the counter sells. */

import { expect, test } from 'vitest'
import { sellThroughPowerCuts } from '../bench/sellThroughPowerCuts'

const SALES = 20

test('no power cut loses, doubles or renumbers a sale', async () => {
  const seed = Number(process.env.POWER_CUT_SEED) || Date.now() % 100_000
  const { cuts, faults } = await sellThroughPowerCuts(SALES, seed)
  expect(faults, `POWER_CUT_SEED=${seed} cuts at the same moments again`).toEqual([])
  expect(cuts).toBeGreaterThan(1)
}, 600_000)
