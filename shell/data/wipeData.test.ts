/*
 * Drives a wipe whose last step, deleting the data mark, cannot succeed, and checks what is gone
 * by then and what the next start leaves alone.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { createTestEnvironment } from '../testing/createTestEnvironment'
import { scheduleWipe, wipeDataIfScheduled } from './wipeData'

test('a wipe that fails says why, and does not come back to delete later sales', async () => {
  const environment = createTestEnvironment()
  const database = path.join(environment.userDataFolder, 'IndexedDB')
  mkdirSync(database, { recursive: true })
  // A folder in the place of a file can't be deleted as one.
  mkdirSync(path.join(environment.keyFolder, 'data.mark'), { recursive: true })
  await scheduleWipe(environment)
  expect(await wipeDataIfScheduled(environment)).toContain('data.mark')
  expect(existsSync(database)).toBe(false)

  // The scheduling mark was removed despite the failure, so the second call finds none, answers
  // null and never reaches this new file.
  writeFileSync(database, 'vendas de hoje')
  expect(await wipeDataIfScheduled(environment)).toBeNull()
  expect(existsSync(database)).toBe(true)
})
