/*
 * Drives the judge through simulated time and checks both sides: guessers are slowed down and
 * recorded once, while people who mistype or scan products are left alone. The database persists
 * between tests, so the set-up clears the audit records and stores the supervisor again without a
 * badge.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { db } from '@/helper/Database/database'
import type { UserRecord } from '@/type/database'
import { sha256Hex } from './digests'
import { createPasswordJudge } from './passwordJudge'

beforeEach(async () => {
  await db.suspiciousaction.clear()
  await db.user.put({ iduser: 's1', name: 'Supervisora', identificator: 'sup' } as UserRecord)
  // Only `performance` is faked, the clock the judge reads; the database still needs real timers
  // to finish its work.
  vi.useFakeTimers({ toFake: ['performance'] })
  onTestFinished(() => void vi.useRealTimers())
})

test('who guesses gets a few passwords an hour and one audit record', async () => {
  const judge = createPasswordJudge('permission')
  const pauses: number[] = []
  let guesses = 0
  // One try a second for an hour, as fast as the pauses allow.
  for (let second = 0; second < 3600; second += 1) {
    const pause = judge.getPause()
    if (pause === null) {
      guesses += 1
      await judge.noteWrong('sup')
      pauses.push(Number(judge.getPause()?.match(/\d+/) ?? 0))
    }
    vi.advanceTimersByTime(1000)
  }
  // Four wrong passwords are free. From the fifth on the pause is 5 s * 2 ** excess: 5, 10, 20,
  // 40, then 80 cut to 60.
  expect(pauses.slice(0, 10)).toEqual([0, 0, 0, 0, 5, 10, 20, 40, 60, 60])
  expect(guesses).toBeLessThan(80)
  const records = await db.suspiciousaction.toArray()
  // The record is written when the remembered tries number exactly five. At one guess a minute
  // about ten stay within the ten minutes, so the count does not come back to five.
  expect(records.map(({ actiontype, details }) => [actiontype, JSON.parse(String(details))])).toEqual([
    ['wrong-passwords', { prompt: 'permission', iduserattempted: 's1' }],
  ])
})

test('a badge is guessed no faster, and a pause does not tell it from a guess', async () => {
  const badgecode = sha256Hex('1007')
  await db.user.put({ iduser: 's1', name: 'Supervisora', identificator: 'sup', badgecode } as UserRecord)
  const judge = createPasswordJudge('login')
  expect([await judge.recognizeBadge('1007'), await judge.recognizeBadge('sup')]).toEqual([true, false])
  // A valid product barcode is no guess, even though no such product is stored; nine scans leave
  // the count at zero.
  for (let scan = 0; scan < 9; scan += 1) expect(await judge.recognizeBadge('7896000110015')).toBe(false)
  // Each text is looked up twice and then noted as a wrong login, yet counts once. Four texts make
  // four tries, one short of a pause.
  for (const guess of ['1001', '1002', '1003', '1004']) {
    expect([await judge.recognizeBadge(guess), await judge.recognizeBadge(guess)]).toEqual([false, false])
    await judge.noteWrong(guess)
  }
  expect(judge.getPause()).toBeNull()
  await judge.recognizeBadge('1005')
  expect(judge.getPause()).not.toBeNull()
  // During the pause a wrong text and the real badge get the same answer.
  expect([await judge.recognizeBadge('1006'), await judge.recognizeBadge('1007')]).toEqual([true, true])
})

test('who goes on typing products guesses nothing', async () => {
  await db.productcode.put({ idproductcode: 'r', idproduct: 'rice', codetype: 'plu', code: '103' })
  const judge = createPasswordJudge('permission')
  for (let entry = 0; entry < 9; entry += 1) {
    // The quantity before "*" is cut off, so both entries are found as product code 103.
    expect([await judge.recognizeBadge('103'), await judge.recognizeBadge('3*103')]).toEqual([false, false])
  }
  expect([judge.getPause(), await db.suspiciousaction.count()]).toEqual([null, 0])
})

test('who mistypes now and then never waits', async () => {
  const judge = createPasswordJudge('login')
  for (let time = 0; time < 20; time += 1) {
    await judge.noteWrong('sup')
    expect(judge.getPause()).toBeNull()
    // Three minutes apart, at most four tries fall within the remembered ten minutes, one below
    // the limit.
    vi.advanceTimersByTime(3 * 60_000)
  }
  expect(await db.suspiciousaction.count()).toBe(0)
})
