/*
 * Starts two read-write transactions on different tables at once and checks that the second runs
 * none of its steps until the first has ended, which IndexedDB alone does not enforce for disjoint
 * tables.
 */
import type { Table } from 'dexie'
import { expect, test } from 'vitest'
import { db } from './database'
import { openDatabase } from './openDatabase'

test('a write waits for the one before, whatever tables they are about', async () => {
  await openDatabase()
  const steps: string[] = []
  const write = (table: Table) =>
    db.transaction('rw', table, async () => {
      await table.clear()
      steps.push(`${table.name} begins`)
      await table.count()
      steps.push(`${table.name} ends`)
    })
  await Promise.all([write(db.meta), write(db.product)])
  expect(steps).toEqual(['meta begins', 'meta ends', 'product begins', 'product ends'])
})
