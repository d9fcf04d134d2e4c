/*
 * Checks what a terminal does when its settings are missing or incomplete: on a first start,
 * without a Portal address, and after the browser's profile is gone. A test opens its own
 * terminal, drives it through the screens, then compares the settings held in the page with the
 * reports that reached the Portal. The last test also reads the data folder, where a copy of the
 * settings outlives the profile.
 */
import { readFileSync, rmSync } from 'node:fs'
import path from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { findText } from './operator/findText'
import { openTerminal, type Terminal } from './terminal'

let terminal: Terminal | undefined
// Clearing the variable keeps a test that fails to open its terminal from closing the previous one
// again.
afterEach(async () => {
  await terminal?.close()
  terminal = undefined
})

const reportsOf = async ({ portal }: Terminal, category: string) =>
  (await portal.calls('/logerror')).map(({ fields }) => fields).filter(({ errortype }) => errortype === category)

test('a new terminal asks for its registration and reports nothing', async () => {
  terminal = await openTerminal({ registered: false })
  expect(terminal.page.url()).toMatch(/\/InitialSetting$/)
  const { system, cashier } = await terminal.state('HelperSettings')
  expect(system).toMatchObject({ loaded: true, initialized: false, lastUpdateCommand: 20260011 })
  expect(cashier.autoPrintOnClose).toBe(true)
  expect(await reportsOf(terminal, 'terminal-settings')).toEqual([])
})

test('a computer that was not told where the Portal is says so', async () => {
  terminal = await openTerminal({ registered: false, shellOptions: ['--portal='] })
  for (const text of ['11222333000181', '123456789012']) {
    await terminal.type(text)
    await terminal.press('Tab')
  }
  await terminal.see('Falta o endereço do Portal na configuração deste computador.')
})

test("a terminal that lost the browser's profile keeps its registration and its secrets", async () => {
  terminal = await openTerminal({ operator: null })
  await terminal.portal.settings({ ifood: { activePortal: true, clientSecret: 'S3gr3d0-X' } })
  const copy = path.join(terminal.dataFolder, 'home', 'Quenvar', 'settings.json')
  await terminal.synchronize()
  // The copy must hold the secret before the profile goes, or there would be nothing to recover
  // from.
  await expect.poll(() => JSON.parse(readFileSync(copy, 'utf8')).ifood.clientSecret).toBeTruthy()
  const registration = (await terminal.state('HelperSettings')).server

  await terminal.kill()
  // The copy has a value for the secret, yet the plain text may not be found anywhere in the data
  // folder.
  expect(findText('S3gr3d0-X', terminal.dataFolder)).toBe('')
  rmSync(path.join(terminal.dataFolder, 'profile'), { recursive: true })

  await terminal.start()
  expect(terminal.page.url()).toMatch(/\/Login$/)
  const { server, ifood } = await terminal.state('HelperSettings')
  expect(server).toEqual(registration)
  expect(ifood.clientSecret).toBe('S3gr3d0-X')
  // The whole list is compared, so the recovery is reported exactly once.
  expect(await reportsOf(terminal, 'terminal-settings')).toMatchObject([
    {
      technicallevel: 'medium',
      errortext: 'Configurações do terminal recuperadas do arquivo local após perda do armazenamento do navegador.',
    },
  ])
})
