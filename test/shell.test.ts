/** The window and the program around it, as Windows runs them. */

import { spawn, spawnSync } from 'node:child_process'
import { appendFileSync, existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterEach, expect, test } from 'vitest'
import { buildTerminal } from '../scripts/buildTerminal'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal | undefined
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
const isAtLogin = () => terminal?.page.url().endsWith('/Login') === true

test('a second start ends with code 1, and the first window stays the only one', async () => {
  terminal = await openTerminal({ registered: false })
  const shell = path.join(await buildTerminal(), 'shell', 'index.js')
  const second = spawnSync(process.execPath, [shell, `--data=${terminal.dataFolder}`, '--headless'], {
    encoding: 'utf8',
  })
  expect([second.status, second.stderr.trim()]).toEqual([1, 'O Quenvar PDV já está aberto.'])
  expect(await terminal.page.browser().pages()).toHaveLength(1)
})

test('a program that is asked to end while its window opens ends', async () => {
  const dataFolder = mkdtempSync(path.join(tmpdir(), 'quenvar-quit-'))
  const program = path.join(await buildTerminal(), 'shell', 'index.js')
  const shell = spawn(process.execPath, [program, `--data=${dataFolder}`, '--headless'], { stdio: 'ignore' })
  try {
    const ended = new Promise(resolve => shell.once('exit', resolve))
    // Written right before the browser starts.
    await expect
      .poll(() => existsSync(path.join(dataFolder, 'profile/Default/Preferences')), { interval: 5 })
      .toBe(true)
    shell.kill('SIGTERM')
    expect(await Promise.race([ended, sleep(20_000, 'still open')])).toBe(0)
  } finally {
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
    const lastLoad = await getLoadTime(pos)
    await pos.killScreen()
    await expect.poll(() => getLoadTime(pos)).toBeGreaterThan(lastLoad)
    await expect.poll(isAtLogin).toBe(true)
  }
  await expect.poll(() => readConfig(pos)).toEqual({ enabled: true, disableHardwareAcceleration: false })
  await pos.killScreen()
  await expect.poll(() => readLog(pos)).toContain('Aceleracao de video desativada')
  await pos.reattach()
  await expect.poll(isAtLogin).toBe(true)

  expect(readConfig(pos)).toEqual({ enabled: true, disableHardwareAcceleration: true })
  expect((await pos.state('HelperSettings')).system.disableHardwareAcceleration).toBe(true)
  const reports = async () =>
    (await pos.portal.calls('/logerror'))
      .map(({ fields }) => fields)
      .filter(({ errortype }) => errortype === 'terminal-process-crash')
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
  expect(listSnapshots(pos)).toHaveLength(2)

  const database = databaseFolder(pos)
  for (const name of readdirSync(database)) writeFileSync(path.join(database, name), 'quebrado')
  // The program restarts by itself on the way.
  await pos.start({ operator: null })
  await pos.see('Os dados deste caixa foram trocados')
  expect(await pos.rows('cashiercontrol')).toEqual([cashier])
  expect(readdirSync(productFolder(pos)).filter(name => name.startsWith('.re'))).toEqual([])
})

test('a record whose content never reached the disk costs nothing of what was stored before it', async () => {
  terminal = await openTerminal()
  const pos = terminal
  const [cashier] = await pos.rows('cashiercontrol')
  await pos.kill()

  const headerBeforeZeros = Buffer.concat([Buffer.from([1, 2, 3, 4, 20, 0, 1]), Buffer.alloc(20)])
  for (const name of readdirSync(databaseFolder(pos)).filter(name => name.endsWith('.log'))) {
    appendFileSync(path.join(databaseFolder(pos), name), headerBeforeZeros)
  }
  await pos.start({ operator: null })
  expect(await pos.rows('cashiercontrol')).toMatchObject([{ idcashiercontrol: cashier?.idcashiercontrol }])
})

test('each quit takes one snapshot, a restart none', async () => {
  terminal = await openTerminal({ platform: 'win32', registered: false })
  const pos = terminal
  const countShutdowns = () => readLog(pos).match(/\(shutdown\) Concluido/g)?.length ?? 0
  await pos.evaluate(() => window.shell?.send('restart_app', undefined))
  await expect.poll(() => readLog(pos).match(/\(boot\) Concluido/g)).toHaveLength(2)
  expect(countShutdowns()).toBe(0)
  await pos.reattach()
  await pos.evaluate(() => {
    window.shell?.send('close_window', undefined)
    window.shell?.send('close_window', undefined)
  })
  await pos.quit()
  expect(countShutdowns()).toBe(1)
})
