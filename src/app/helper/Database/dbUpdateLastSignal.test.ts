import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startRecord } from '@/core/shell'
import { storage } from '@/core/storage'
import { recovery } from '@/helper/Database/backup/recovery'
import { db } from './database'
import { dbUpdateLastSignal } from './dbUpdateLastSignal'
import { dropDatabase, openDatabase } from './openDatabase'

/** What the shell was asked. */
let requests: string[]

beforeEach(async () => {
  requests = []
  storage.clear()
  // This object outlives a test, so a recovery begun in one would still count as started in the
  // next.
  recovery.started = false
  await dropDatabase()
  await openDatabase()
  startRecord.platform = 'win32'
  globalThis.shell = {
    start: startRecord,
    on: () => () => {},
    send: () => {},
    request: async name => {
      requests.push(name)
      return []
    },
  }
  // With the recovery enabled, the signal takes the path with a second attempt; otherwise a single
  // put decides.
  storage.setItem('settings', JSON.stringify({ system: { enableBackupRecovery: true } }))
})
afterEach(() => {
  vi.restoreAllMocks()
  globalThis.shell = undefined
})

const failWith = (name: string) => Object.assign(new Error('gravação recusada'), { name })

test('one failure is made good without a word', async () => {
  // Only the first put is refused. The second attempt, after a short pause, reaches the real
  // table.
  vi.spyOn(db.meta, 'put').mockRejectedValueOnce(failWith('UnknownError'))
  await dbUpdateLastSignal()
  expect((await db.meta.get('lastSignal'))?.value).toBe(Number(storage.getItem('lastSignal')))
  expect(requests).not.toContain('list_snapshots')
})

test('a clock that was set back makes no older canary', async () => {
  const last = Date.now() + 3_600_000
  // The last signal lies an hour ahead, so the new one becomes that value plus 1 instead of the
  // present time.
  storage.setItem('lastSignal', String(last))
  await dbUpdateLastSignal()
  expect((await db.meta.get('lastSignal'))?.value).toBeGreaterThan(last)
})

const FAILURES = [
  { name: 'UnknownError', asks: true },
  // No recovery: the copy would be older than the sale just stored, and the disk as full as before.
  { name: 'QuotaExceededError', asks: false },
  { name: 'AbortError', asks: false },
]
for (const { name, asks } of FAILURES) {
  test(`a canary that fails twice with ${name} ${asks ? 'asks' : 'does not ask'} for the recovery`, async () => {
    vi.spyOn(db.meta, 'put').mockRejectedValue(failWith(name))
    await expect(dbUpdateLastSignal()).rejects.toThrow('gravação recusada')
    // The storage is written only after the database took the signal. A newer value there would
    // make sound data look old at the next start.
    expect(storage.getItem('lastSignal')).toBeNull()
    expect(requests.includes('list_snapshots')).toBe(asks)
  })
}
