/*
 * Writes secrets into a test key folder and reads them back, as the same terminal would after a
 * restart and as one with another key would. A secret that is absent, deleted or not decryptable
 * reads as null, while an unknown name is an error.
 */
import { expect, test } from 'vitest'
import { createTestEnvironment } from '../testing/createTestEnvironment'
import { createTestPage } from '../testing/createTestPage'
import { readFiles } from '../testing/files'
import { answerSecrets, readSecretKey } from './secretAnswers'

test('a secret is readable after the next start, and nowhere in plain text', async () => {
  const environment = createTestEnvironment()
  const { page } = createTestPage()
  const text = 'certificado é segredo'
  // Each call reads the key from its file again, as a new start does.
  const open = () => answerSecrets(environment, readSecretKey(environment))
  await open().write_secret({ name: 'certificateContent', value: text }, page)
  expect(await open().read_secret({ name: 'certificateContent' }, page)).toBe(text)
  expect(await open().read_secret({ name: 'certificatePassword' }, page)).toBeNull()
  expect(JSON.stringify(readFiles(environment.keyFolder))).not.toContain('segredo')
  const withOtherKey = answerSecrets(environment, '0'.repeat(64))
  // The other key fails the cipher's authentication check, which is answered with null instead of
  // an exception.
  expect(await withOtherKey.read_secret({ name: 'certificateContent' }, page)).toBeNull()
  await open().write_secret({ name: 'certificateContent', value: null }, page)
  expect(await open().read_secret({ name: 'certificateContent' }, page)).toBeNull()
  // The cast gets the name past the compiler, so that the check at run time has to refuse it.
  await expect(async () => open().read_secret({ name: '../terminal' as 'certificateContent' }, page)).rejects.toThrow()
})
