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
const open = (key: string | null = feed.publicKey) =>
  createUpdater(environment, { updateFeed: feed.url, updateKey: key }, '1.9.0', (name, data) => told.push([name, data]))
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

test('a package that was changed after its signature is deleted and never runs', async () => {
  await feed.publish('2.0.0')
  feed.tamper()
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

test('the same version is no update; a feed that fails is told as a failed check', async () => {
  await feed.publish('1.9.0')
  await open().check()
  expect(told).toEqual([['update_not_available', { info: expect.objectContaining({ version: '1.9.0' }) }]])
  feed.fail(true)
  await open().check()
  expect(told.at(-1)).toEqual(['update_error', { message: 'Houve uma falha ao verificar atualizações.' }])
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
