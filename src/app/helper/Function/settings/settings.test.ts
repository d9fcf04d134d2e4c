import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startRecord } from '@/core/shell'
import { storage } from '@/core/storage'
import { type AppStore, createAppStore } from '@/core/store'
import { deleteLocalFile } from '@/helper/Function/localFiles'
import { DEFAULT_SETTINGS, SECRET_SETTINGS } from '@/type/HelperSettings'
import { type Portal, startPortal } from '../../../../../standins/portal'
import { type ShellStandIn, startShell } from '../../../../../standins/shell/startShell'
import { getLocalSettings } from './getLocalSettings'
import { loadSettings } from './loadSettings'
import { mergeSettings } from './mergeSettings'
import { saveSettings } from './saveSettings'
import { SYNCHRONIZATION_MARKER_KEYS } from './synchronizationMarkers'

let shell: ShellStandIn
let portal: Portal
let store: AppStore
beforeEach(async () => {
  shell = startShell()
  portal = await startPortal()
  // `startRecord` is one object shared by the whole module, and a test below changes its key, so
  // each test sets it again.
  Object.assign(startRecord, { portalAddress: portal.url, secretKey: '0'.repeat(64) })
  // `loadSettings` writes the zoom to `document.body.style`; the stub holds just that.
  vi.stubGlobal('document', { body: { style: {} } })
  storage.clear()
  store = createAppStore()
})
afterEach(async () => {
  vi.unstubAllGlobals()
  shell.close()
  await portal.close()
})

const REGISTRATION = { system: { initialized: true }, server: { contractId: 'c1', deviceId: 'd1' } }
const mirror = () => path.join(shell.productFolder, 'settings.json')
const readMirror = () => readFileSync(mirror(), 'utf8')
const storedText = () => storage.getItem('settings') ?? ''
const reports = () => portal.calls('/logerror')

test('a new terminal starts with the defaults, and reports nothing', async () => {
  await store.dispatch(loadSettings())
  const settings = JSON.parse(storedText())
  // The state takes the same way through JSON as the stored text, which drops keys whose value is
  // undefined.
  expect(settings).toEqual(JSON.parse(JSON.stringify(store.getState().HelperSettings)))
  expect(Object.keys(settings)).toHaveLength(42)
  expect(settings.hotkey).toEqual(DEFAULT_SETTINGS.hotkey)
  expect(settings.system).toMatchObject({ loaded: true, initialized: false })
  expect(settings.cashier.autoPrintOnClose).toBe(true)
  expect([settings.presale.sharedAutonumber, settings.printer.withdrawalPasswordEnabled]).toEqual([null, null])
  // A start without registration does look for a mirror, but a report follows only when one was
  // taken over.
  expect(await reports()).toEqual([])
})

test('a patch changes its own keys only, except in the sections that are replaced whole', async () => {
  // The three saves overlap. Each changes the store before it first waits, so the next merges over
  // its result and no key is lost.
  await Promise.all([
    store.dispatch(saveSettings({ reseller: { phone: '1' } })),
    store.dispatch(saveSettings({ general: { theme: 'dark' } })),
    store.dispatch(saveSettings({ finance: null })),
  ])
  const { general, reseller, finance } = JSON.parse(storedText())
  expect(general).toEqual({ ...DEFAULT_SETTINGS.general, theme: 'dark' })
  expect(reseller).toEqual({ phone: '1' })
  expect(finance).toBeNull()
  expect(getLocalSettings().general?.theme).toBe('dark')
  expect(DEFAULT_SETTINGS.general.theme).toBe('light')
})

test('a misspelt setting does not compile', () => {
  // @ts-expect-error
  saveSettings({ general: { fulScreen: true } })
  // @ts-expect-error
  expect(getLocalSettings().general?.fulScreen).toBeUndefined()
  // @ts-expect-error
  expect(DEFAULT_SETTINGS.generall).toBeUndefined()
})

test('a merge keeps what the Portal added and completes what is missing', () => {
  // `printer` is null and `nfce` is missing, yet both come out as `{}`, because spreading null or
  // undefined adds nothing. `reseller` is no merged section, so it is not made up.
  const merged = mergeSettings({ general: { theme: 'dark' }, printer: null }, { general: { fullScreen: false } })
  expect(merged).toMatchObject({ general: { theme: 'dark', fullScreen: false }, printer: {}, nfce: {}, nfe: {} })
  expect(merged).not.toHaveProperty('reseller')
})

test('the window follows the full-screen setting when it changes', async () => {
  const changes = () => shell.messages.filter(({ name }) => name === 'set_full_screen').map(({ data }) => data)
  await store.dispatch(saveSettings({ general: { theme: 'dark' } }))
  expect(changes()).toEqual([])
  await store.dispatch(saveSettings({ general: { fullScreen: false } }))
  expect(changes()).toEqual([{ active: false }])
})

test('no secret is readable on the disk, and each is there for the application', async () => {
  // Each secret gets a value of its own, so a mix-up of two keys would show, and the common
  // beginning lets one search find any of them.
  const secretOf = (section: string, key: string) => `S3gr3d0-${section}-${key}`
  const secrets = Object.fromEntries(
    Object.entries(SECRET_SETTINGS).map(([section, keys]) => [
      section,
      Object.fromEntries(keys.map(key => [key, secretOf(section, key)])),
    ]),
  )
  // The registration comes first, since the mirror is written only for registered settings.
  await store.dispatch(saveSettings(REGISTRATION))
  await store.dispatch(saveSettings(secrets))
  await expect.poll(readMirror).toBe(storedText())
  expect(storedText()).not.toContain('S3gr3d0')
  expect(getLocalSettings()).toMatchObject(secrets)

  // Another machine, or a lost key: the secrets are gone, the registration is not.
  startRecord.secretKey = '1'.repeat(64)
  // The added space means nothing to JSON but makes the text differ from the last one read.
  // Otherwise `getLocalSettings` would return its earlier result, with the secrets still open.
  storage.setItem('settings', `${storedText()} `)
  const withoutSecrets = { server: { deviceId: 'd1', token: null }, ifood: { clientSecret: null } }
  expect(getLocalSettings()).toMatchObject(withoutSecrets)

  // Where nobody hands over a key, the terminal opens its secrets, and whoever has the copy alone does not.
  startRecord.secretKey = ''
  // Even an empty patch writes everything again, so the secrets, still plain in the store, are
  // encrypted under the key setting now in force.
  await store.dispatch(saveSettings({}))
  expect(getLocalSettings()).toMatchObject(secrets)
  await expect.poll(readMirror).toBe(storedText())
  // The key setting stays the same from here on. That the same mirror text now yields nulls shows
  // that what opened it went with the storage.
  storage.clear()
  storage.setItem('settings', `${readMirror()} `)
  expect(getLocalSettings()).toMatchObject(withoutSecrets)
})

test('a terminal that lost its storage comes back from the copy, and says so', async () => {
  // Every marker gets a value, so that the nulls after the recovery can only come from the reset.
  const markers = Object.fromEntries(SYNCHRONIZATION_MARKER_KEYS.map(key => [key, '2026-01-01']))
  await store.dispatch(
    saveSettings({ ...REGISTRATION, ifood: { clientSecret: 'S3gr3d0-X' }, synchronization: markers }),
  )
  await expect.poll(readMirror).toBe(storedText())

  storage.clear()
  storage.setItem('device-uuid', 'uuid-1')
  // A new store, so that the registration can't come from memory. The serial number is taken from
  // `device-uuid`, as the mirrored `server` has none.
  store = createAppStore()
  await store.dispatch(loadSettings())
  const { server, ifood, synchronization } = store.getState().HelperSettings
  expect(server).toMatchObject({ deviceId: 'd1', serialNumber: 'uuid-1' })
  expect(ifood.clientSecret).toBe('S3gr3d0-X')
  expect(SYNCHRONIZATION_MARKER_KEYS.map(key => synchronization[key])).toEqual(Array(10).fill(null))
  // `loadSettings` does not wait for its report, hence the polling.
  await expect.poll(reports).toHaveLength(1)
  expect((await reports())[0]?.fields).toMatchObject({
    technicallevel: 'medium',
    errortype: 'terminal-settings',
    errortext: 'Configurações do terminal recuperadas do arquivo local após perda do armazenamento do navegador.',
  })
})

test('settings that lost the registration leave the copy of a registered terminal alone', async () => {
  await store.dispatch(saveSettings(REGISTRATION))
  await expect.poll(readMirror).toBe(storedText())
  const good = readMirror()
  // A new store holds the defaults, without a registration. The save replaces the text in
  // `storage` but stops before it writes the mirror.
  await createAppStore().dispatch(saveSettings({ general: { fullScreen: false } }))
  await deleteLocalFile('other') // changes of files happen in order
  expect(readMirror()).toBe(good)
})

test('a copy that is being written does not survive its deletion', async () => {
  await store.dispatch(saveSettings(REGISTRATION))
  await deleteLocalFile('settings.json')
  expect(readMirror).toThrow('ENOENT')
})

test('an unregistered or unreadable copy is not taken', async () => {
  mkdirSync(shell.productFolder, { recursive: true })
  // The first copy is initialized but has no `deviceId`, and both are needed; the second is no
  // JSON and counts as empty settings.
  for (const copy of ['{"system":{"initialized":true}}', 'x']) {
    writeFileSync(mirror(), copy)
    await store.dispatch(loadSettings())
    expect(store.getState().HelperSettings.system).toMatchObject({ loaded: true, initialized: false })
  }
})

test('a start takes over what earlier versions stored, and asks the Portal for its settings anew', async () => {
  storage.setItem('cashierClose_autoPrintEnabled', 'false')
  const presale = { sharedAutonumber: true }
  // There is no `cashier` section here, because a stored `autoPrintOnClose` would win over the old
  // key. `general` has only the zoom, and the merge over the store's defaults adds the rest.
  const stored = {
    ...REGISTRATION,
    general: { applicationZoom: 1.1 },
    presale,
    synchronization: { settingsEtag: 'e1' },
  }
  storage.setItem('settings', JSON.stringify(stored))
  await store.dispatch(loadSettings())
  const settings = store.getState().HelperSettings
  expect(settings.general).toEqual({ ...DEFAULT_SETTINGS.general, applicationZoom: 1.1 })
  expect(settings.cashier.autoPrintOnClose).toBe(false)
  expect([settings.presale.sharedAutonumber, settings.synchronization.settingsEtag]).toEqual([null, null])
  expect(document.body.style.zoom).toBe('1.1')
})
