/*
 * Checks how the installed settings file, the built-in defaults and the command line combine into
 * one configuration. Every test writes its own file into a fresh environment and reads it back
 * through the real reader.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { readConfiguration } from './configuration'
import { createTestEnvironment } from './testing/createTestEnvironment'

function install(content: string) {
  const environment = createTestEnvironment()
  const file = path.join(environment.programDataFolder, 'QuenvarPDV', 'shell.json')
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, content)
  // An omitted address arrives as undefined, which the reader filters out, so the file's own value
  // stands.
  return { read: (portalAddress?: string) => readConfiguration(environment, { portalAddress }) }
}

test('the file is read, also as Notepad writes it', () => {
  const installed = { portalAddress: 'https://portal.example', title: 'Balcão' }
  expect(install(`\uFEFF${JSON.stringify(installed)}`).read()).toMatchObject(installed)
})

test("the README's example names every service that the terminal calls", () => {
  // Without a fenced example the text is empty and fails to parse, which leaves addresses blank
  // and fails the test.
  const [, example = ''] = /```json\n(.*?)```/s.exec(readFileSync('README.md', 'utf8')) ?? []
  const configuration = Object.entries(install(example).read())
  expect(configuration.filter(([name, value]) => name.endsWith('Address') && !value)).toEqual([])
})

test('the key for updates never comes from the file', () =>
  expect(install('{ "updateKey": "de outro" }').read().updateKey).toBeNull())

// The trailing comma makes the first text invalid JSON; the second parses, but its address lacks a
// scheme and is blanked.
test.each(['{ "portalAddress": "https://portal.example", }', '{ "portalAddress": "portal.example" }'])(
  'the terminal opens without a Portal when the file says %s',
  content => {
    const { read } = install(content)
    expect(read().portalAddress).toBe('')
    expect(read('https://portal.example').portalAddress).toBe('https://portal.example')
  },
)
