import { expect, test } from 'vitest'
import { readConfiguration } from './configuration'
import { createTestEnvironment } from './testing/createTestEnvironment'
import { writeFiles } from './testing/files'

test('a file with a byte-order mark is read, but the key for updates never comes from it', () => {
  const environment = createTestEnvironment()
  const installed = JSON.stringify({ portalAddress: 'https://portal.example', updateKey: 'de outro' })
  writeFiles(environment.programDataFolder, { QuenvarPDV: { 'shell.json': `\uFEFF${installed}` } })
  expect(readConfiguration(environment, {})).toMatchObject({ portalAddress: 'https://portal.example', updateKey: null })
})
