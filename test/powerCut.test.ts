/** The plug is pulled again and again while the counter sells. */

import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { sellThroughPowerCuts } from '../bench/sellThroughPowerCuts'

const SALES = 20
/**
 * Without the variable, Number gives NaN and the clock supplies a seed from 0 to 99999. A given 0
 * counts as not given.
 */
const seed = Number(process.env.POWER_CUT_SEED) || Date.now() % 100_000

test('no power cut loses, doubles or renumbers a sale', async () => {
  const { cuts, faults } = await sellThroughPowerCuts(SALES, seed)
  expect(faults, `POWER_CUT_SEED=${seed} cuts at the same moments again`).toEqual([])
  // A run without cuts would find no faults either and prove nothing.
  expect(cuts).toBeGreaterThan(1)
}, 600_000)

test('nor does one when the browser keeps the database in SQLite, as its later versions will', async () => {
  const dataFolder = mkdtempSync(path.join(tmpdir(), 'quenvar-sqlite-'))
  // Registered before the sales start, so the folder goes even when the test fails.
  onTestFinished(() => rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 }))
  const shellOptions = ['--switch=--enable-features=IdbSqliteBackingStore']
  // A quarter of the sales, five, is enough here.
  const { cuts, faults } = await sellThroughPowerCuts(SALES / 4, seed, { dataFolder, shellOptions })
  expect(faults, `POWER_CUT_SEED=${seed} cuts at the same moments again`).toEqual([])
  expect(cuts).toBeGreaterThan(0)
  // Shows that the switch took effect: a database kept in LevelDB would lie in a folder whose name
  // ends in ".indexeddb.leveldb".
  expect(readdirSync(path.join(dataFolder, 'profile/Default/IndexedDB'))).toEqual(['http_terminal.localhost_0'])
}, 600_000)
