/** The window and the program around it, as Windows runs them. */

import { spawn, spawnSync } from 'node:child_process'
import {
  appendFileSync,
  closeSync,
  constants,
  existsSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterEach, expect, onTestFinished, test } from 'vitest'
import { buildTerminal } from '../scripts/buildTerminal'
import { requireBrowser } from '../scripts/requireBrowser'
import { waitFor } from './operator/ShellProcess'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal | undefined
// Each test opens a terminal of its own. The variable is cleared so that a test that opens none
// does not close the last one again.
afterEach(async () => {
  await terminal?.close()
  terminal = undefined
})

const productFolder = ({ dataFolder }: Terminal) => path.join(dataFolder, 'home', 'Quenvar')
const readConfig = (pos: Terminal) =>
  JSON.parse(readFileSync(path.join(productFolder(pos), '.backup-config.json'), 'utf8'))
const databaseFolder = ({ dataFolder }: Terminal) =>
  path.join(dataFolder, 'profile/Default/IndexedDB/http_terminal.localhost_0.indexeddb.leveldb')
const listSnapshots = (pos: Terminal) => readdirSync(path.join(productFolder(pos), 'backups'))
const readLog = ({ dataFolder }: Terminal) =>
  readFileSync(path.join(dataFolder, 'profile', 'Default', 'logs', 'shell.log'), 'utf8')
/** 0 while there is no page that answers. */
const getLoadTime = (pos: Terminal) =>
  Promise.race([pos.evaluate(() => performance.timeOrigin).catch(() => 0), sleep(500, 0)])
/**
 * Also false while there is no terminal, so it can be polled at any time.
 */
const isAtLogin = () => terminal?.page.url().endsWith('/Login') === true

/** The window itself, as the operating system shows it. */
async function findWindow({ page }: Terminal) {
  const devTools = await page.createCDPSession()
  const { windowId } = await devTools.send('Browser.getWindowForTarget')
  const getBounds = async () => (await devTools.send('Browser.getWindowBounds', { windowId })).bounds
  return {
    getBounds,
    getState: async () => (await getBounds()).windowState,
    minimize: async () => {
      // A window in full screen cannot be minimized directly; it has to become a normal one first.
      await devTools.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } })
      await devTools.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } })
    },
  }
}

test('a window that does not fill the screen is large enough to work in, also at the next start', async () => {
  const settings = { general: { fullScreen: false } }
  // Asks for 500 x 400, which is less than the 800 x 600 the window must end up with.
  terminal = await openTerminal({ settings, shellOptions: ['--switch=--window-size=500,400'], cashierOpen: false })
  const place = { windowState: 'normal', width: 800, height: 600 }
  await expect.poll((await findWindow(terminal)).getBounds).toMatchObject(place)
  await terminal.restart()
  await expect.poll((await findWindow(terminal)).getBounds).toMatchObject(place)
})

test('a second start ends with code 1 and brings the only window forward, in full screen as it was', async () => {
  terminal = await openTerminal({ registered: false })
  const { getState, minimize } = await findWindow(terminal)
  await minimize()
  expect(await getState()).toBe('minimized')
  const shell = path.join(await buildTerminal(), 'shell', 'index.js')
  // Uses the data folder of the running terminal, which makes this a second start of the same one.
  // The call blocks until that process has ended, so its exit code is known afterwards.
  const second = spawnSync(process.execPath, [shell, `--data=${terminal.dataFolder}`, '--headless'], {
    encoding: 'utf8',
  })
  expect([second.status, second.stderr.trim()]).toEqual([1, 'O Quenvar PDV já está aberto.'])
  expect(await terminal.page.browser().pages()).toHaveLength(1)
  await expect.poll(getState).toBe('fullscreen')
})

test('a terminal that was closed while its printer had no paper can be opened again', async () => {
  terminal = await openTerminal({ registered: false })
  const pos = terminal
  // Nobody reads from it: a write hangs as at a port whose printer takes nothing.
  const port = path.join(pos.dataFolder, 'drives', 'com1')
  mkdirSync(path.dirname(port), { recursive: true })
  // Opening a named pipe for writing blocks until someone opens it for reading.
  spawnSync('mkfifo', [port])
  await pos.evaluate(() => {
    // The answer is not awaited, since it does not come while the pipe has no reader. The request
    // to close follows at once, with the print still hanging.
    void window.shell?.request('print_raw', { connection: 'localport', address: 'COM1', bytes: 'VENDA' })
    window.shell?.send('close_window', undefined)
  })
  // A start that fails counts as "not yet", so waitFor can try again.
  const open = () =>
    pos.start().then(
      () => true,
      () => false,
    )
  try {
    expect(await waitFor(open)).toBe(true)
  } finally {
    // Opens the reading end, which frees a writer that still hangs. Without O_NONBLOCK this call
    // would itself block if there were no writer left. It stands in finally so that a failed test
    // leaves no stuck process behind.
    closeSync(openSync(port, constants.O_RDONLY | constants.O_NONBLOCK))
  }
})

test('an old browser that first puts its own update in place opens the window all the same', async () => {
  // 120 is accepted and 119 in the next test is not, so the two tests hold the limit from both
  // sides.
  const browser = installOldBrowser(120)
  terminal = await openTerminal({ registered: false, shellOptions: [`--browser=${browser}`] })
  // The mark is written at the first start, which then ends at once. It proves that the window
  // came from a later start.
  expect(existsSync(`${browser}.updated`)).toBe(true)
  expect(await terminal.evaluate(() => [outerWidth, outerHeight])).toEqual([1366, 768])
})

test('a browser too old for the application is named', async () => {
  const dataFolder = makeFolder()
  const browser = installOldBrowser(119)
  const program = path.join(await buildTerminal(), 'shell', 'index.js')
  // With port 0 the browser picks a free port and writes it into the first line of
  // DevToolsActivePort, where the test reads it.
  const options = [`--data=${dataFolder}`, `--browser=${browser}`, '--headless', '--switch=--remote-debugging-port=0']
  const shell = spawn(process.execPath, [program, ...options], { stdio: 'ignore' })
  // Callbacks of this kind run in reverse order, so the program is told to end before its folders
  // are removed.
  onTestFinished(() => void shell.kill('SIGTERM'))
  const portFile = path.join(dataFolder, 'profile/DevToolsActivePort')
  // Gives a false value until the file exists and has a first line, which keeps waitFor waiting.
  const port = await waitFor(() => existsSync(portFile) && readFileSync(portFile, 'utf8').split('\n')[0])
  const readTitles = async () => {
    const pages = (await (await fetch(`http://127.0.0.1:${port}/json/list`)).json()) as { title: string }[]
    return pages.map(({ title }) => title)
  }
  await expect.poll(readTitles).toEqual(['Atualize o navegador'])
})

/**
 * To be called while a test runs, as the removal is tied to the end of that test. The retries help
 * when a process that is just ending still writes into the folder.
 */
function makeFolder(): string {
  const folder = mkdtempSync(path.join(tmpdir(), 'quenvar-browser-'))
  onTestFinished(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }))
  return folder
}

/** Ends at its first start, as after an update of its own, and does not know the command that lists the screens. */
function installOldBrowser(version: number): string {
  const file = path.join(makeFolder(), 'browser')
  // A Node program that stands between the shell and the real browser. DevTools commands come in
  // on descriptor 3 and answers leave on 4. On the way it renames the screen command, so that the
  // browser rejects it, and puts the wanted version into the answers. latin1 keeps the bytes
  // unchanged even where a chunk cuts a character in two. The backslashes are doubled because the
  // script is itself a template string.
  const script = `#!${process.execPath}
const { spawn } = require('node:child_process')
const fs = require('node:fs')
const mark = __filename + '.updated'
if (!fs.existsSync(mark)) {
  fs.writeFileSync(mark, '')
  process.exit(0)
}
const stdio = ['ignore', 'ignore', 'ignore', 'pipe', 'pipe']
const browser = spawn(${JSON.stringify(requireBrowser())}, process.argv.slice(2), { stdio })
const change = (from, to, pattern, text) =>
  from.on('data', data => to.write(data.toString('latin1').replace(pattern, text), 'latin1'))
change(fs.createReadStream('', { fd: 3 }), browser.stdio[3], 'getScreenInfos', 'getNothing')
change(browser.stdio[4], fs.createWriteStream('', { fd: 4 }), /Chrome\\/\\d+/, 'Chrome/${version}')
browser.once('exit', code => process.exit(code))
`
  // The first line of the script names the Node binary, so with the right to execute it starts
  // like a browser.
  writeFileSync(file, script, { mode: 0o755 })
  return file
}

test('a program that is asked to end while its window opens ends', async () => {
  const dataFolder = mkdtempSync(path.join(tmpdir(), 'quenvar-quit-'))
  const program = path.join(await buildTerminal(), 'shell', 'index.js')
  const shell = spawn(process.execPath, [program, `--data=${dataFolder}`, '--headless'], { stdio: 'ignore' })
  try {
    // Registered before the signal is sent, so that a quick end is not missed.
    const ended = new Promise(resolve => shell.once('exit', resolve))
    // Written right before the browser starts.
    await expect
      .poll(() => existsSync(path.join(dataFolder, 'profile/Default/Preferences')), { interval: 5 })
      .toBe(true)
    shell.kill('SIGTERM')
    // The exit event gives null for a process that a signal has killed. A 0 therefore means that
    // the program ended by itself, and "still open" that 20 seconds were not enough.
    expect(await Promise.race([ended, sleep(20_000, 'still open')])).toBe(0)
  } finally {
    // Does nothing if the program has already ended. Otherwise it must go before its folder is
    // removed.
    shell.kill('SIGKILL')
    rmSync(dataFolder, { recursive: true, force: true, maxRetries: 5 })
  }
})

test('a screen that dies comes back twice; the third time the program starts without video acceleration', async () => {
  terminal = await openTerminal({
    platform: 'win32',
    cashierOpen: false,
    settings: { system: { enableBackupRecovery: true } },
  })
  const pos = terminal
  for (const _ of ['first', 'second']) {
    // Remembered before the screen dies. A new page has a later load time, and the 0 of a page
    // that does not answer cannot pass for one.
    const lastLoad = await getLoadTime(pos)
    await pos.killScreen()
    await expect.poll(() => getLoadTime(pos)).toBeGreaterThan(lastLoad)
    await expect.poll(isAtLogin).toBe(true)
  }
  // Two losses alone must not switch the acceleration off.
  await expect.poll(() => readConfig(pos)).toEqual({ enabled: true, disableHardwareAcceleration: false })
  await pos.killScreen()
  // The third loss ends in a new start of the program and not just a new page. The log is on the
  // disk and can be read meanwhile; after that the test has to connect again.
  await expect.poll(() => readLog(pos)).toContain('Aceleracao de video desativada')
  await pos.reattach()
  await expect.poll(isAtLogin).toBe(true)

  // The choice must stand in the file that the shell keeps as well as in the settings of the
  // application.
  expect(readConfig(pos)).toEqual({ enabled: true, disableHardwareAcceleration: true })
  expect((await pos.state('HelperSettings')).system.disableHardwareAcceleration).toBe(true)
  const reports = async () =>
    (await pos.portal.calls('/logerror'))
      .map(({ fields }) => fields)
      .filter(({ errortype }) => errortype === 'terminal-process-crash')
  // The third report has to arrive too, although the program was restarted after that loss.
  await expect.poll(reports).toHaveLength(3)
  for (const { technicallevel, errortext } of await reports()) {
    expect(technicallevel).toBe('low')
    expect(errortext).toMatch(/^Tela do PDV encerrada pelo sistema operacional \(killed, código 9\) em http/)
  }
  await expect.poll(() => existsSync(path.join(productFolder(pos), '.crash-pending.json'))).toBe(false)
})

test('a database that breaks at rest comes back with its open cashier', async () => {
  terminal = await openTerminal({ platform: 'win32', settings: { system: { enableBackupRecovery: true } } })
  const pos = terminal
  const [cashier] = await pos.rows('cashiercontrol')
  await pos.quit()
  // There must be snapshots to come back from before the database is destroyed.
  expect(listSnapshots(pos)).toHaveLength(2)

  const database = databaseFolder(pos)
  // Overwrites each file of the database, so nothing in the folder itself can be used to repair
  // it. The program has ended by now and does not write to them.
  for (const name of readdirSync(database)) writeFileSync(path.join(database, name), 'quebrado')
  // The program restarts by itself on the way.
  await pos.start({ operator: null })
  expect(await pos.rows('cashiercontrol')).toEqual([cashier])
  expect(readdirSync(productFolder(pos)).filter(name => name.startsWith('.re'))).toEqual([])
})

test('a record whose content never reached the disk costs nothing of what was stored before it', async () => {
  terminal = await openTerminal()
  const pos = terminal
  const [cashier] = await pos.rows('cashiercontrol')
  // Killed and not quit, so the program gets no chance to close its database in order.
  await pos.kill()

  // The start of a LevelDB log record: four bytes of made-up checksum, the length 20 in two bytes
  // with the low one first, and type 1 for a whole record. Twenty zeros follow where the content
  // should be, as after a power cut.
  const headerBeforeZeros = Buffer.concat([Buffer.from([1, 2, 3, 4, 20, 0, 1]), Buffer.alloc(20)])
  for (const name of readdirSync(databaseFolder(pos)).filter(name => name.endsWith('.log'))) {
    // Added at the end, so the records written before it stay as they were. Those are what must
    // still be readable.
    appendFileSync(path.join(databaseFolder(pos), name), headerBeforeZeros)
  }
  await pos.start({ operator: null })
  expect(await pos.rows('cashiercontrol')).toMatchObject([{ idcashiercontrol: cashier?.idcashiercontrol }])
})

test('each quit takes one snapshot, a restart none', async () => {
  terminal = await openTerminal({ platform: 'win32', registered: false })
  const pos = terminal
  // match answers null when nothing is found, which counts as 0.
  const countShutdowns = () => readLog(pos).match(/\(shutdown\) Concluido/g)?.length ?? 0
  await pos.evaluate(() => window.shell?.send('restart_app', undefined))
  // One boot from the first start and one from the restart. Once the second is logged, the first
  // run is over, and a snapshot at its end would already show in the log.
  await expect.poll(() => readLog(pos).match(/\(boot\) Concluido/g)).toHaveLength(2)
  expect(countShutdowns()).toBe(0)
  await pos.reattach()
  // Two requests to close in a row, followed by the quit below, must still lead to a single
  // snapshot.
  await pos.evaluate(() => {
    window.shell?.send('close_window', undefined)
    window.shell?.send('close_window', undefined)
  })
  await pos.quit()
  expect(countShutdowns()).toBe(1)
})
