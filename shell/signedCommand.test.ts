import { generateKeyPairSync } from 'node:crypto'
import { expect, test } from 'vitest'
import { createCommandGuard, signCommand } from './signedCommand'

const keys = generateKeyPairSync('ed25519')
const publicKey = keys.publicKey.export({ type: 'spki', format: 'pem' }).toString()
const statement = { iddevice: 'caixa-1', idrequest: '7', expires: '2030-01-01T12:00:00Z', command: '1 + 1' }
const signed = { ...statement, signature: signCommand(statement, keys.privateKey) }
const before = () => Date.parse('2030-01-01T11:59:00Z')

test.each([
  { iddevice: 'caixa-2' },
  { idrequest: '8' },
  { expires: '2031-01-01T12:00:00Z' },
  { command: 'db.delete()' },
  { signature: '' },
  { signature: signCommand(statement, generateKeyPairSync('ed25519').privateKey) },
])('a command with %j in place of what was signed is refused', change => {
  expect(() => createCommandGuard(publicKey, before)({ ...signed, ...change })).toThrow('não confere')
})

test('a signed command passes once, before it expires, and never without a key', () => {
  const guard = createCommandGuard(publicKey, before)
  guard(signed)
  expect(() => guard(signed)).toThrow('já foi executado')
  expect(() => createCommandGuard(publicKey, () => Date.parse(statement.expires))(signed)).toThrow('expirou')
  expect(() => createCommandGuard(null, before)(signed)).toThrow('falta a chave')
})
