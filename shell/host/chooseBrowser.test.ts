/*
 * Checks which browser is chosen as programs come and go, with empty files standing for the
 * installed ones. The choice is kept on disk between the calls of one test, so the order of
 * installing, removing and choosing is part of what each test checks.
 */
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { createTestEnvironment, type TestEnvironment } from '../testing/createTestEnvironment'
import { chooseBrowser } from './chooseBrowser'
import { listBrowsers } from './findBrowser'

const EDGE = 'Microsoft/Edge/Application/msedge.exe'
const CHROME = 'Google/Chrome/Application/chrome.exe'

let environment: TestEnvironment
beforeEach(() => {
  environment = createTestEnvironment()
})
const getFolder = (name: string) => path.join(environment.systemRoot, name)
/**
 * PATH is left out, so browsers on the search path of the machine that runs the tests stay out of
 * the list.
 */
const choose = (configured: string | null = null) =>
  chooseBrowser(
    environment,
    configured,
    listBrowsers('win32', { PROGRAMFILES: getFolder('machine'), LOCALAPPDATA: getFolder('user') }),
  )
function install(folder: 'machine' | 'user', program: string): string {
  const file = path.join(getFolder(folder), program)
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, '', { mode: 0o755 })
  return file
}

test('Chrome is preferred wherever it is installed, and is found again after it has moved', () => {
  install('machine', EDGE)
  const chrome = install('user', CHROME)
  expect(choose()).toBe(chrome)
  rmSync(chrome)
  const moved = install('machine', CHROME)
  expect(choose()).toBe(moved)
})

test("a fresh Windows opens with Edge, and a later Chrome gets Edge's profile only when it is configured", () => {
  expect(choose).toThrow('Nenhum navegador')
  const edge = install('machine', EDGE)
  expect(choose()).toBe(edge)
  const chrome = install('machine', CHROME)
  // Chrome stands first in the list, but the stored Edge can still be run and wins.
  expect(choose()).toBe(edge)
  rmSync(edge)
  expect(choose).toThrow(`O navegador deste caixa não foi encontrado: ${edge}`)
  expect(choose(chrome)).toBe(chrome)
})
