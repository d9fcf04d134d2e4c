/*
 * Drives the handler from `recoverScreen` with simulated deaths of the page's process and checks
 * how it escalates. Each stubbed action appends to `acts`, so one array shows both what ran and in
 * which order, with no real waiting. The environment, the list and the handler are rebuilt before
 * each test, because the handler keeps its crash count in a closure.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { readPendingCrashes } from '../crash'
import { createTestEnvironment, type TestEnvironment } from '../testing/createTestEnvironment'
import { readFiles, writeFiles } from '../testing/files'
import { recoverScreen } from './recoverScreen'

const DEATH = { reason: 'killed', exitCode: 9, url: 'http://terminal.localhost/#/Sale' }

let environment: TestEnvironment
let acts: string[]
let die: () => Promise<void>
beforeEach(() => {
  environment = createTestEnvironment()
  acts = []
  const onRenderProcessGone = recoverScreen(environment, '1.0.0', {
    isOpen: () => true,
    reload: async () => void acts.push('reload'),
    restart: () => acts.push('restart'),
    showError: async title => void acts.push(title),
    wait: async ms => acts.push(`${ms} ms`),
  })
  // Read `environment` at call time through the handler, so a test may still change its platform,
  // time or files before the first death.
  die = () => onRenderProcessGone(DEATH)
})
const config = () => readFiles(environment.productFolder)['.backup-config.json']

test('two deaths reload the application; the third starts it again without video acceleration', async () => {
  writeFiles(environment.productFolder, { '.backup-config.json': '{"enabled":true}' })
  for (const _ of [1, 2, 3]) await die()
  expect(acts).toEqual(['1500 ms', 'reload', '1500 ms', 'reload', 'restart'])
  expect(JSON.parse(String(config()))).toEqual({
    enabled: true,
    disableHardwareAcceleration: true,
    hardwareAccelerationAutoDisabled: true,
  })
})

test('with acceleration off already there is one message, and no reload', async () => {
  writeFiles(environment.productFolder, { '.backup-config.json': '{"disableHardwareAcceleration":true}' })
  for (const _ of [1, 2, 3, 4, 5]) await die()
  // The first two deaths fill four entries, a wait and a reload each. The third adds the title,
  // and the fourth and fifth return without acting.
  expect(acts.slice(4)).toEqual(['Quenvar PDV'])
})

test('off Windows the third death is told at once', async () => {
  environment.platform = 'linux'
  for (const _ of [1, 2, 3]) await die()
  expect(acts.slice(4)).toEqual(['Quenvar PDV'])
  // The platform check short-circuits before the config would be written, so no file appears.
  expect(config()).toBeUndefined()
})

describe('a burst begins at its first death and does not slide', () => {
  const MINUTE = 60_000
  // At minute 11 the first window of ten minutes is over, so counting restarts at one: 0, 6, 11
  // ends at one, while 11, 12, 13 reaches three.
  for (const { minutes, restarts } of [
    { minutes: [0, 6, 11], restarts: 0 },
    { minutes: [0, 6, 9], restarts: 1 },
    { minutes: [0, 11, 12, 13], restarts: 1 },
  ]) {
    test(`deaths at minutes ${minutes.join(', ')}: ${restarts} restarts`, async () => {
      const start = environment.time
      for (const minute of minutes) {
        environment.time = start + minute * MINUTE
        await die()
      }
      expect(acts.filter(act => act === 'restart')).toHaveLength(restarts)
    })
  }
})

test('each death is queued for the Portal with what the machine looked like', async () => {
  // These five characters are the `userDataBytes: 5` expected below.
  writeFiles(environment.userDataFolder, { IndexedDB: { '000003.log': '12345' } })
  await die()
  expect(readPendingCrashes(environment)).toEqual([
    {
      kind: 'renderer',
      ...DEATH,
      version: '1.0.0',
      memory: { total: expect.any(Number), free: expect.any(Number) },
      storage: {
        userDataPath: environment.userDataFolder,
        userDataBytes: 5,
        userDataPartial: false,
        freeDiskBytes: null,
      },
      occurredAt: '2023-11-14T22:13:20.000Z',
    },
  ])
})
