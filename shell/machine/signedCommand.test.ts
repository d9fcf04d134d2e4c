import { generateKeyPairSync } from 'node:crypto'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { createCommandGuard, signCommand } from './signedCommand'

const folder = mkdtempSync(path.join(tmpdir(), 'quenvar-signed-'))
writeFileSync(path.join(folder, 'device.uuid'), 'caixa-1')
afterAll(() => rmSync(folder, { recursive: true }))

const keys = generateKeyPairSync('ed25519')
const publicKey = keys.publicKey.export({ type: 'spki', format: 'pem' }).toString()
const statement = { serialnumber: 'caixa-1', idrequest: '7', expires: '2030-01-01T12:00:00Z', command: '1 + 1' }
const signed = { ...statement, signature: signCommand(statement, keys.privateKey) }
const before = () => Date.parse('2030-01-01T11:59:00Z')

test.each([
  { serialnumber: 'caixa-2', signature: signCommand({ ...statement, serialnumber: 'caixa-2' }, keys.privateKey) },
  { idrequest: '8' },
  { expires: '2031-01-01T12:00:00Z' },
  { command: 'db.delete()' },
  { signature: '' },
  { signature: signCommand(statement, generateKeyPairSync('ed25519').privateKey) },
])('a command with %j in place of what was signed is refused', change => {
  expect(() => createCommandGuard(publicKey, folder, before)({ ...signed, ...change })).toThrow('não confere')
})

test('a signed command passes once, before it expires, and never without a key', () => {
  const guard = createCommandGuard(publicKey, folder, before)
  guard(signed)
  expect(() => guard(signed)).toThrow('já foi executado')
  expect(() => createCommandGuard(publicKey, folder, () => Date.parse(statement.expires))(signed)).toThrow('expirou')
  expect(() => createCommandGuard(null, folder, before)(signed)).toThrow('falta a chave')
  expect(() => createCommandGuard(publicKey, path.join(folder, 'none'), before)(signed)).toThrow('número de série')
})
