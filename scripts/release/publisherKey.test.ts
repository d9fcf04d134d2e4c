/*
 * Follows a new key pair from its making to a signature that the updater's own check accepts, then
 * tries what `publisherKey` must refuse.
 */
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { createTestEnvironment } from '../../shell/testing/createTestEnvironment'
import { isSignedPackage, signPackage } from '../../shell/update/signature'
import { readPrivateKey, writeKeyPair } from './publisherKey'

test('a new pair signs what the updater accepts, and is never replaced nor kept in the project', async () => {
  const file = path.join(createTestEnvironment().keyFolder, 'release.pem')
  writeKeyPair(file)
  // The key file itself serves as the package to sign, which spares the test another file.
  const release = { version: '1.0.1', file, signature: await signPackage(file, '1.0.1', readPrivateKey(file)) }
  expect(await isSignedPackage(file, release, readFileSync(`${file}.pub`, 'utf8'))).toBe(true)
  expect(() => readPrivateKey(`${file}.pub`)).toThrow('não é uma chave privada')
  expect(() => writeKeyPair(file)).toThrow('já existe')
  // The path is refused before anything is written, so the project stays unchanged.
  expect(() => writeKeyPair('scripts/release.pem')).toThrow('dentro do projeto')
})
