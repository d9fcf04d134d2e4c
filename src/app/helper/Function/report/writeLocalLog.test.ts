import { mkdirSync, readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { recordServerTime } from '@/helper/Function/clock/trustedNow'
import { type ShellStandIn, startShell } from '../../../../../standins/shell/startShell'
import { writeLocalLog } from './writeLocalLog'

let shell: ShellStandIn
beforeEach(() => {
  shell = startShell()
  // Only `Date` is faked, so polling still has real timers. This moment is 01:30 UTC on 11 March:
  // the folder bears the 11th, the line says 22:30.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2025-03-10T22:30:00-03:00') })
})
afterEach(() => {
  vi.useRealTimers()
  shell.close()
})

const inLog = (...names: string[]) => path.join(shell.productFolder, 'log', ...names)

test('a line goes to the day in UTC with the local time; days older than a week go once the Portal tells the time', async () => {
  // On the 11th, 03-03 is 8 whole days old and goes; 03-04 is 7 and stays. The other names are no
  // ISO dates.
  for (const day of ['2025-03-03', '2025-03-04', '2025-3-1', 'clientes 1']) mkdirSync(inLog(day), { recursive: true })
  writeLocalLog('ifood', null, 'teste')
  writeLocalLog('ifood', null, 'de novo')
  const file = inLog('2025-03-11', 'ifood.log')
  await expect.poll(() => readFileSync(file, 'utf8')).toBe('[22:30:00] teste\n[22:30:00] de novo\n')
  expect(readdirSync(inLog())).toContain('2025-03-03')

  recordServerTime(new Date().toISOString(), Date.now(), Date.now())
  const kept = ['2025-03-04', '2025-03-11', '2025-3-1', 'clientes 1']
  await expect.poll(() => readdirSync(inLog()).sort()).toEqual(kept)
})

test('a record with a key gets a file of its own, as it is', async () => {
  writeLocalLog('state', 'SceneSale', '{"a":1}')
  const read = () => {
    const [file = ''] = readdirSync(inLog('2025-03-11', 'state'))
    return [file, readFileSync(inLog('2025-03-11', 'state', file), 'utf8')]
  }
  await expect.poll(read).toEqual([expect.stringMatching(/^17416566\d{5}-SceneSale-[0-9a-f-]{36}\.log$/), '{"a":1}'])
})
