/*
 * Holds one transaction open for 9 seconds and one for 12 on a fake clock, and checks that both
 * finish and only the longer one is reported to the portal.
 */
import { expect, test, vi } from 'vitest'
import { startRecord } from '@/core/shell'
import { startPortal } from '../../../../standins/portal'
import { db } from './database'
import { openDatabase } from './openDatabase'

test('a transaction that stays open is reported with its tables, and goes on', async () => {
  const portal = await startPortal()
  startRecord.portalAddress = portal.url
  await openDatabase()
  // Faked only now, because opening the database waits on real timers.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const holdOpenFor = (milliseconds: number) =>
    db.transaction('rw', db.meta, db.user, async () => {
      await db.meta.put({ key: 'a', value: 1 })
      vi.advanceTimersByTime(milliseconds)
      return db.meta.count()
    })
  expect(await holdOpenFor(9_000)).toBe(1)
  expect(await holdOpenFor(12_000)).toBe(1)
  vi.useRealTimers()
  // Nothing awaits the report, so the test polls until it arrives.
  await expect.poll(() => portal.calls('logerror')).toHaveLength(1)
  const [{ fields }] = await portal.calls('logerror')
  expect(fields.errortext).toBe('Transação aberta há mais de 10 segundos:\n{"mode":"rw","tables":["meta","user"]}')
  await portal.close()
})
