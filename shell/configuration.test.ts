import { mkdirSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { readConfiguration } from './configuration'
import { createTestEnvironment } from './testing/createTestEnvironment'

function install(content: string | Buffer, name = 'shell.json') {
  const environment = createTestEnvironment()
  const file = path.join(environment.programDataFolder, 'QuenvarPDV', name)
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, content)
  return { file, read: (portalAddress?: string) => readConfiguration(environment, { portalAddress }) }
}

const INSTALLED = { portalAddress: 'https://portal.example', title: 'Balcão' }
const TEXT = JSON.stringify(INSTALLED)

for (const [name, content] of [
  ['UTF-8 with a byte-order mark', `\uFEFF${TEXT}`],
  ['UTF-16', Buffer.from(`\uFEFF${TEXT}`, 'utf16le')],
  ['UTF-16 with its bytes turned round', Buffer.from(`\uFEFF${TEXT}`, 'utf16le').swap16()],
  ["Windows' older letters", Buffer.from(TEXT, 'latin1')],
] as const) {
  test(`a file in ${name} is read`, () =>
    expect(install(content).read()).toMatchObject({ ...INSTALLED, configurationFailure: null }))
}

test('the key for updates never comes from the file', () =>
  expect(install('{ "updateKey": "de outro" }').read().updateKey).toBeNull())

for (const [name, content, failure] of [
  ['a comma too many', '{\n  "portalAddress": "https://portal.example",\n}', 'há um erro na linha 3'],
  ['a single backslash', '{ "browser": "C:\\Program Files\\chrome.exe" }', 'há um erro na linha 1'],
  ['nothing in it', '', 'há um erro'],
  ['no address of the Portal', '{}', 'Falta o endereço do Portal'],
  ['an address without https', '{ "portalAddress": "portal.example" }', 'com https:// no começo'],
] as const) {
  test(`of a file with ${name} the operator reads where it is and what is wrong`, () => {
    const { file, read } = install(content)
    const { portalAddress, configurationFailure } = read()
    expect(portalAddress).toBe('')
    expect(configurationFailure).toContain(failure)
    expect(configurationFailure).toContain(file)
  })
}

test('a file that is missing says so, and so does one that Notepad named; a terminal with a Portal needs none', () => {
  const { file, read } = install(TEXT, 'shell.json.txt')
  const missing = file.replace(/\.txt$/, '')
  expect(read().configurationFailure).toContain(`o arquivo ${missing} não existe`)
  expect(read().configurationFailure).toContain(`ren "${file}" shell.json`)
  expect(read('https://portal.example').configurationFailure).toBeNull()
})
