import { existsSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { type Feed, startFeed } from '../../standins/feed/startFeed'
import { createTestEnvironment, IS_UNIX, type TestEnvironment } from '../testing/createTestEnvironment'
import { readFiles, writeFiles } from '../testing/files'
import { createUpdater } from './createUpdater'
import { isNewerVersion } from './isNewerVersion'

let environment: TestEnvironment
let feed: Feed
let told: [name: string, data: Record<string, unknown>][]
beforeEach(async () => {
  environment = createTestEnvironment('linux')
  feed = await startFeed()
  onTestFinished(() => feed.close())
  told = []
})
const open = (key: string | null = feed.publicKey, updateFeed: string | null = feed.url) =>
  createUpdater(environment, { updateFeed, updateKey: key }, '1.9.0', (name, data) => told.push([name, data]))
const names = () => told.map(([name]) => name)
const updates = () => path.join(environment.profileFolder, 'updates')

test.runIf(IS_UNIX)(
  'a newer version is downloaded with its progress, checked, and runs when it is asked for',
  async () => {
    const installed = path.join(environment.productFolder, 'installed')
    await feed.publish('1.10.0', `#!/bin/sh\ntouch '${installed}'\n`)
    const updater = open()
    await Promise.all([updater.check(), updater.check()])
    expect(names().at(0)).toBe('update_available')
    expect(told.filter(([name]) => name === 'download_progress').at(-1)?.[1]).toEqual({
      totalFormated: '0',
      percentProgress: '100',
    })
    expect(told.at(-1)).toEqual([
      'update_downloaded',
      { version: '1.10.0', localDownload: path.join(updates(), 'quenvar-1.10.0') },
    ])
    expect(names().filter(name => name === 'update_downloaded')).toHaveLength(1)
    await updater.install()
    await expect.poll(() => existsSync(installed)).toBe(true)
  },
)

test.each([
  { name: 'was changed after its signature', version: '2.0.0', spoil: () => feed.tamper() },
  { name: 'was signed as an older version', version: '1.8.0', spoil: () => feed.relabel('2.0.0') },
])('a package that $name is deleted and never runs', async ({ version, spoil }) => {
  await feed.publish(version)
  spoil()
  const updater = open()
  await updater.check()
  expect(told.at(-1)).toEqual(['update_error', { error: { message: 'A assinatura da versão 2.0.0 não confere.' } }])
  expect(readFiles(updates())).toEqual({})
  expect(updater.isReady()).toBe(false)
})

test('only the newest package stays on the disk, and one that cannot start says so', async () => {
  const updater = open()
  for (const version of ['1.10.0', '1.11.0']) {
    await feed.publish(version, '#!/nowhere/sh\n')
    await updater.check()
  }
  expect(Object.keys(readFiles(updates()))).toEqual(['quenvar-1.11.0'])
  await expect(updater.install()).rejects.toThrow(/^spawn /)
})

test('a package changed while it waited does not run', async () => {
  await feed.publish('2.0.0')
  const updater = open()
  await updater.check()
  writeFiles(updates(), { 'quenvar-2.0.0': '#!/bin/sh\necho outro' })
  await expect(updater.install()).rejects.toThrow('não será executado')
})

test("another's key opens nothing", async () => {
  await feed.publish('2.0.0')
  const other = await startFeed()
  onTestFinished(() => other.close())
  for (const key of [other.publicKey, null]) {
    await open(key).check()
    expect(names().at(-1)).toBe('update_error')
  }
})

test('a package that breaks off leaves nothing on the disk, and the next one is welcome', async () => {
  await feed.publish('2.0.0', 'x'.repeat(1_000))
  feed.breakOff(true)
  await open().check()
  expect(names().at(-1)).toBe('update_error')
  expect(readFiles(updates())).toEqual({})
  await feed.publish('2.0.1')
  feed.breakOff(false)
  await open().check()
  expect(names().at(-1)).toBe('update_downloaded')
})

test('the same version is no update, also where the feed was written without its last slash', async () => {
  await feed.publish('1.9.0')
  await open(undefined, feed.url.slice(0, -1)).check()
  expect(told).toEqual([['update_not_available', { info: expect.objectContaining({ version: '1.9.0' }) }]])
})

test('a feed that fails or talks nonsense is told as a failed check, and one that is missing as that', async () => {
  for (const release of [null, { version: 2, file: 'package', signature: 'x' }, { version: '2.0.0' }]) {
    feed.announce(release)
    await open().check()
  }
  feed.fail(true)
  await open().check()
  await open(undefined, 'updates.example').check()
  expect(told).toEqual(Array(5).fill(['update_error', { message: 'Houve uma falha ao verificar atualizações.' }]))
  await open(undefined, null).check()
  expect(told.at(-1)).toEqual(['update_error', { message: 'As atualizações estão desligadas neste computador.' }])
})

for (const [version, current, isNewer] of [
  ['1.10.0', '1.9.9', true],
  ['1.9', '1.9.0', false],
  ['1.9.0.1', '1.9.0', true],
  ['0.9.9', '1.0.0', false],
] as const) {
  test(`${version} is ${isNewer ? '' : 'not '}newer than ${current}`, () =>
    expect(isNewerVersion(version, current)).toBe(isNewer))
}
