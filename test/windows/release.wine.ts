/** A release from its installation to its removal, on a Windows that has nothing but Edge. */

import { spawnSync } from 'node:child_process'
import { generateKeyPairSync } from 'node:crypto'
import { once } from 'node:events'
import {
  copyFileSync,
  createReadStream,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  writeFileSync,
} from 'node:fs'
import { createServer, type Server } from 'node:https'
import type { AddressInfo } from 'node:net'
import path from 'node:path'
import puppeteer, { type Page } from 'puppeteer-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findShellPackages } from '../../scripts/release/findShellPackages'
import { makeRelease } from '../../scripts/release/makeRelease'
import type { StartRecord } from '../../shell/channels'
import { waitFor } from '../operator/ShellProcess'
import { installBrowser } from './installBrowser'
import { makeTrustedCertificate } from './makeTrustedCertificate'
import { startWine, type Wine } from './startWine'

/**
 * Exists only in the terminal's page. The tests may use it just inside functions that they give to
 * `page.evaluate`.
 */
declare const shell: {
  start: StartRecord
  send: (name: string, data?: unknown) => void
  on: (event: string, listener: (data: unknown) => void) => void
}

const PATIENCE_MS = 180_000
/**
 * One key for the whole run: 1.0.0 and 1.0.1 are both made with it.
 */
const { privateKey } = generateKeyPairSync('ed25519')
/**
 * This and the paths below are functions because `wine` is set only in `beforeAll`.
 */
const getFeedFolder = () => path.join(wine.drive, 'feed')
const ofUser = (name: string) => path.join(wine.userFolder, name)
const ofProgram = (name: string) => ofUser(`AppData/Local/Programs/Quenvar PDV/${name}`)
const ofProfile = (name: string) => ofUser(`AppData/Local/quenvar-pdv/${name}`)
const publish = (version: string) => makeRelease({ version, privateKey, folder: getFeedFolder() })

/**
 * The tests share these and build on one another in their order: what one installs, publishes or
 * leaves open, the next ones need. None of them can run alone.
 */
let wine: Wine
let feed: Server
let page: Page
/**
 * Address of the window that `findWindow` found last, by which it tells a new one from the old.
 */
let lastWindow = ''
/**
 * Set only by the test that puts Edge in place. Until then there is nothing to end.
 */
let closeBrowser: (() => Promise<void>) | undefined

beforeAll(async () => {
  wine = await startWine()
  // As behind a virus scanner that reads along: only Windows knows who signed this certificate.
  feed = createServer(await makeTrustedCertificate(wine), ({ url = '' }, response) =>
    createReadStream(path.join(getFeedFolder(), path.basename(url))).pipe(response),
  )
  await once(feed.listen(0, '127.0.0.1'), 'listening')
})
afterAll(async () => {
  wine.close()
  await closeBrowser?.()
  feed.close()
})

/** As Notepad writes it, and without the last slash of the feed. */
function writeConfiguration(): void {
  // The system chose the port, so this can be written only once the feed listens. The feed looks
  // at nothing but the last part of an address: "/pdv/quenvar-pdv-1.0.1.exe" is answered with that
  // file from its folder.
  const updateFeed = `https://localhost:${(feed.address() as AddressInfo).port}/pdv`
  const text = JSON.stringify({ portalAddress: 'https://portal.example', updateFeed })
  const folder = path.join(wine.drive, 'ProgramData/QuenvarPDV')
  mkdirSync(folder, { recursive: true })
  writeFileSync(path.join(folder, 'shell.json'), `\uFEFF${text}`)
}

/**
 * Waits until the process has ended, not just the window, so that the next step can start the
 * program anew or change its files.
 */
const closeTerminal = async () => {
  await page.evaluate(() => shell.send('close_window'))
  await waitFor(async () => !(await wine.isRunning('Quenvar PDV.exe')), PATIENCE_MS)
}

/** Waits for a window that was not there before, with the first scene drawn. */
async function findWindow(): Promise<StartRecord> {
  const portFile = ofProfile('DevToolsActivePort')
  lastWindow = await waitFor(() => {
    // The browser writes this file into its profile: the port on the first line, the path of its
    // debugging socket on the second.
    const [port, way] = existsSync(portFile) ? readFileSync(portFile, 'utf8').split('\n') : []
    const address = port && way && `ws://127.0.0.1:${port}${way}`
    // The file of a closed window may still lie there, so an address seen before counts as none.
    return address !== lastWindow && address
  }, PATIENCE_MS)
  const browser = await puppeteer.connect({ browserWSEndpoint: lastWindow, defaultViewport: null })
  page = await waitFor(
    async () => (await browser.pages()).find(found => found.url().endsWith('/InitialSetting')),
    PATIENCE_MS,
  )
  await page.waitForSelector('::-p-text(CNPJ da loja)')
  return page.evaluate(() => shell.start)
}

test('it installs for this user with a shortcut; without a browser a message box says so', async () => {
  // `/S` installs without asking anything.
  expect(await wine.run([await publish('1.0.0'), '/S'])).toBe(0)
  expect(existsSync(ofUser('Desktop/Quenvar PDV.lnk'))).toBe(true)
  // Edge is not in place yet at this point. The pattern leaves the accented letter open, however
  // it comes out in the output.
  await expect.poll(wine.readOutput).toMatch(/msgbox.*O PDV n.+o abriu: Nenhum navegador/)
  // Nobody answers the message box, so the program is ended by force.
  await wine.run(['taskkill', '/f', '/im', 'Quenvar PDV.exe'])
})

test('it carries every package that the shell loads, and the native ones work', async () => {
  const program = ofProgram('versions/1.0.0')
  // A package that cannot be loaded makes its import fail, and Node.js then ends with a code other
  // than 0.
  const loads = findShellPackages(path.join(program, 'shell')).map(name => `await import('${name}')`)
  const script = [
    ...loads,
    "await (await import('serialport')).SerialPort.list()",
    "(await import('koffi')).default.load('kernel32')",
  ]
  // The output is given as the message of the check, so a failure shows which import broke.
  expect(await wine.run(['node.exe', '--input-type=module', '-e', script.join(';')], program), wine.readOutput()).toBe(
    0,
  )
})

test('it carries the licences of Node.js and of what is built into the page', () => {
  expect(readFileSync(ofProgram('versions/1.0.0/node-license.txt'), 'utf8')).toContain('Node.js contributors')
  expect(readFileSync(ofProgram('versions/1.0.0/app/licenses.md'), 'utf8')).toMatch(/## react - /)
})

test('it opens with an old Edge, at first without a Portal', async () => {
  closeBrowser = await installBrowser(wine, ofProgram('versions/1.0.0/node.exe'))
  wine.start([ofProgram('Quenvar PDV.exe')])
  expect(await findWindow()).toMatchObject({ version: '1.0.0', platform: 'win32' })
  expect(readFileSync(ofProfile('browser.txt'), 'utf8')).toMatch(/msedge\.exe$/)
  await closeTerminal()

  // The terminal was closed before this and is started again after it, so that it starts with the
  // Portal's address. That window stays open for the next tests.
  writeConfiguration()
  wine.start([ofProgram('Quenvar PDV.exe')])
  expect(await findWindow()).toMatchObject({ portalAddress: 'https://portal.example' })
})

test('the installer asks to close an open terminal, and leaves it whole', async () => {
  const installer = path.join(getFeedFolder(), 'quenvar-pdv-1.0.0.exe')
  // The list from before the installer's start. The same list afterwards shows that no file was
  // added or removed while it asked.
  const files = readdirSync(ofProgram(''), { recursive: true })
  wine.start([installer])
  await expect.poll(wine.readOutput).toMatch(/msgbox.*Feche o Quenvar PDV/)
  await wine.run(['taskkill', '/f', '/im', path.basename(installer)])
  expect(readdirSync(ofProgram(''), { recursive: true })).toEqual(files)
})

const checkUpdates = () =>
  page.evaluate(
    () =>
      new Promise(resolve => {
        // The listeners are in place before the question is sent, so a quick answer is not missed.
        // Whichever event comes first settles the promise, and later ones change nothing.
        for (const event of ['update_downloaded', 'update_error', 'update_not_available']) shell.on(event, resolve)
        shell.send('check_updates')
      }),
  )

test('a nearly full disk is left to the sales', async ({ skip }) => {
  // This release stays in the feed, and the tests after this one install it.
  await publish('1.0.1')
  const folder = ofProfile('updates')
  mkdirSync(folder, { recursive: true })
  // A disk of 12 MB in the place of the downloads, too small for the installer.
  const isMounted = spawnSync('mount', ['-t', 'tmpfs', '-o', 'size=12m', 'none', folder]).status === 0
  if (!isMounted) skip('only root can put a small disk there')
  try {
    expect(await checkUpdates()).toMatchObject({ error: { message: expect.stringMatching(/^ENOSPC/) } })
    // The part that did fit must not be left behind.
    expect(readdirSync(folder)).toEqual([])
  } finally {
    // Also when a check fails, or the later download would meet the small disk again.
    spawnSync('umount', [folder])
  }
})

test('when an update fails the terminal comes back, and a message box says why', async () => {
  await closeTerminal()
  // A folder lies where the installer writes a file.
  const obstacle = ofProgram('versions/1.0.1/node.exe')
  // A folder of that name keeps the file from being written, so the update breaks off midway.
  mkdirSync(obstacle, { recursive: true })
  wine.start([path.join(getFeedFolder(), 'quenvar-pdv-1.0.1.exe'), '/UPDATE'])
  expect(await findWindow()).toMatchObject({ version: '1.0.0' })
  await expect.poll(wine.readOutput).toMatch(/msgbox.*Os arquivos do Quenvar PDV n.+o puderam ser gravados/)
  await wine.run(['taskkill', '/f', '/im', 'quenvar-pdv-1.0.1.exe'])
  // Takes away only the empty folder that stood in the way, so that the next test can install
  // 1.0.1.
  rmdirSync(obstacle)
})

test('it downloads the next version and comes back as that, with its data; older versions go', async () => {
  // A made-up older version. It must be gone after the update, while 1.0.0, the one before the new
  // version, stays.
  mkdirSync(ofProgram('versions/0.9.0/shell'), { recursive: true })
  expect(await checkUpdates()).toMatchObject({ version: '1.0.1' })
  await page.evaluate(() => {
    // The blank and the asterisk in the key are there on purpose: an asterisk cannot stand in a
    // Windows file name, so the key has to be stored in another form.
    shell.send('storage_write', { key: 'nota *', value: 'guardada' })
    shell.send('restart_and_install')
  })
  expect(await findWindow()).toMatchObject({ version: '1.0.1', storage: { 'nota *': 'guardada' } })
  expect(readdirSync(ofProgram('versions'))).toEqual(['1.0.0', '1.0.1'])
})

test('when a power cut has left zeros in its files, the version before opens', async () => {
  await closeTerminal()
  for (const name of ['versions/1.0.1/node.exe', 'versions/1.0.1/shell/index.js']) {
    const file = ofProgram(name)
    copyFileSync(file, `${file}.whole`)
    // Zeros of the same length, so the size of the file does not give the damage away.
    writeFileSync(file, Buffer.alloc(readFileSync(file).length))
    wine.start([ofProgram('Quenvar PDV.exe')])
    expect(await findWindow()).toMatchObject({ version: '1.0.0' })
    await closeTerminal()
    // Made whole before the next round, so each round tests the damage to one file alone.
    copyFileSync(`${file}.whole`, file)
  }
  wine.start([ofProgram('Quenvar PDV.exe')])
  // With its files whole the newer version opens again: the failed starts have not ruled it out
  // for good.
  expect(await findWindow()).toMatchObject({ version: '1.0.1' })
})

test("the uninstaller waits for the terminal to be closed, and leaves the shop's data", async () => {
  // With its folder named it works in place, and ends only when it is done.
  const uninstall = () => wine.run(['cmd', '/c', 'Desinstalar.exe /S _?=%CD%'], ofProgram(''))
  // The terminal is still open from the test before, so this run has to leave the program's files
  // alone.
  await uninstall()
  expect(existsSync(ofProgram('versions/1.0.1/shell/index.js'))).toBe(true)

  await page.evaluate(() => shell.send('close_window'))
  // The window closes some time after it is asked to, so the uninstaller is run again and again
  // until it ends with 0.
  await waitFor(async () => (await uninstall()) === 0, PATIENCE_MS)
  expect(['versions', 'Quenvar PDV.exe'].filter(name => existsSync(ofProgram(name)))).toEqual([])
  expect(existsSync(ofUser('Desktop/Quenvar PDV.lnk'))).toBe(false)
  // The key "nota *" as a file name: the blank is %20 and the asterisk %2A. The profile lies
  // outside the program's folder and outlives it.
  expect(readFileSync(ofProfile('Default/terminal-storage/nota%20%2A.txt'), 'utf8')).toBe('guardada')
  expect(readdirSync(ofUser('Quenvar/backups'))).toHaveLength(2)
})
