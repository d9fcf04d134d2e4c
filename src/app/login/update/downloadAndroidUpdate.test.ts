// @vitest-environment jsdom
import { randomBytes } from 'node:crypto'
import { appendFile, mkdtemp, readFile, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { checkAndroidUpdate } from '@/core/scene/checkAndroidUpdate'
import type { AndroidCache } from '@/helper/Function/android'
import { getAppVersion } from '@/helper/Function/platform'
import { openTestTerminal } from '@/sync/openTestTerminal'
import { pollRemoteRequest } from '@/sync/remote/pollRemoteRequest'
import { stubDevice } from '../../../../standins/android/stubDevice'
import { type AndroidChannel, startAndroidChannel } from '../../../../standins/feed/startAndroidChannel'
import { downloadAndroidUpdate } from './downloadAndroidUpdate'

/**
 * Longer than two ranges of 3,145,728 bytes, so a download in parts needs a third, shorter one.
 * Random bytes make a lost or misplaced part show up in the comparison.
 */
const INSTALLER = randomBytes(7_000_000)

let terminal: Awaited<ReturnType<typeof openTestTerminal>>
let channel: AndroidChannel
let folder: string
/** Each opened file, with the number of answers that the Portal had by then. */
let opened: { uri: string; answers: number }[]

beforeEach(async () => {
  terminal = await openTestTerminal()
  channel = await startAndroidChannel()
  channel.publish('9.9.9', INSTALLER)
  folder = await mkdtemp(path.join(tmpdir(), 'quenvar-cache-'))
  opened = []
  // The cache works on real files in a temporary folder, so the tests can compare sizes and
  // contents.
  const file = (name: string) => path.join(folder, name)
  const cache: AndroidCache = {
    download: async (url, name) => writeFile(file(name), new Uint8Array(await (await fetch(url)).arrayBuffer())),
    write: (name, bytes) => writeFile(file(name), bytes),
    append: (name, bytes) => appendFile(file(name), bytes),
    describe: async name => ({ size: (await stat(file(name))).size, uri: file(name) }),
    // Nothing is installed. Counting the Portal's answers at this moment lets a test prove that
    // the answer went out before the installer opened.
    open: async uri => void opened.push({ uri, answers: (await terminal.portal.calls('/request/finished')).length }),
  }
  stubDevice({ cache, updateHost: channel.url })
})
// Undoes the global stubs and closes both servers, so that each test starts with its own Portal,
// channel and folder.
afterEach(async () => {
  vi.unstubAllGlobals()
  await Promise.all([terminal.portal.close(), channel.close(), rm(folder, { recursive: true })])
})

/**
 * Announces version 9.9.9 with the installer's true size; the given fields override these, as when
 * a test wants a wrong size.
 */
const announce = (fields: object = {}) =>
  terminal.portal.records('appversion', [
    { idappversion: 'current', version: '9.9.9', url: `${channel.installerUrl}?k=1`, size: '7000000', ...fields },
  ])

test('the Portal asks for an update: three ranges, the answer, then the installer opens', async () => {
  await announce({ partial: true })
  await terminal.portal.requests({ type: 'appUpdate' })
  await terminal.dispatch(pollRemoteRequest())

  // Both ends are inclusive: the first range holds bytes 0 to 3,145,727, and the last holds the
  // remaining 708,544.
  expect(channel.ranges).toEqual([
    [0, 3_145_727],
    [3_145_728, 6_291_455],
    [6_291_456, 6_999_999],
  ])
  const [answer] = await terminal.portal.calls('/request/finished')
  expect(answer.fields.output).toEqual({ ok: 'true', status: 'instalador-pronto', version: '9.9.9' })
  // One answer at the time of opening shows the order: the Portal hears of the result first.
  expect(opened).toEqual([{ uri: path.join(folder, 'quenvar-pdv-update.apk'), answers: 1 }])
  expect((await readFile(opened[0].uri)).equals(INSTALLER)).toBe(true)
})

test('a range that comes short fails, and the operator is offered the browser', async () => {
  await announce({ partial: true })
  channel.cutRange(3_145_728)
  // Two full ranges make 6,291,456 bytes. The second comes one byte short, and the download stops
  // at 6,291,455 without asking for the third.
  expect(await downloadAndroidUpdate()).toEqual({ ok: false, reason: 'arquivo-incompleto (6291455 de 7000000 bytes)' })
  await terminal.dispatch(checkAndroidUpdate(true))
  expect(terminal.getState().HelperDialog.dialogs).toMatchObject([{ title: 'Atualização disponível' }])
  expect(opened).toEqual([])
})

test('without ranges the file comes whole, and must have the announced size', async () => {
  // The text 'true' does not switch ranges on, unlike the boolean in the tests above. The size is
  // one byte more than the channel serves, so the whole file must be refused.
  await announce({ partial: 'true', size: 7_000_001 })
  expect(await downloadAndroidUpdate()).toEqual({ ok: false, reason: 'arquivo-incompleto (7000000 de 7000001 bytes)' })
  expect(channel.ranges).toEqual([])
})

test('a Portal that does not know the version leaves it to the manifest', async () => {
  // Repeated often enough to cover the checks below, which therefore depend on the channel's
  // manifest.
  await terminal.portal.script({ path: '/app-version', status: 404, times: 9 })
  expect(await downloadAndroidUpdate()).toMatchObject({ status: 'instalador-pronto', version: '9.9.9' })
  // The published version equals the running one, so there is nothing to download.
  channel.publish(await getAppVersion(), INSTALLER)
  expect(await downloadAndroidUpdate()).toMatchObject({ ok: true, status: 'ja-atualizado' })
  // A text that is no version number cannot be compared, and the check fails without throwing.
  channel.publish('a mais nova', INSTALLER)
  expect(await downloadAndroidUpdate()).toEqual({ ok: false, reason: 'falha-ao-verificar' })
  // With neither source answering, the call rejects instead of returning a reason.
  await channel.close()
  await expect(downloadAndroidUpdate()).rejects.toThrow()
})
