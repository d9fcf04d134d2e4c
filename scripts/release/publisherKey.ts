/*
 * Makes and reads the Ed25519 pair that signs releases, and refuses whatever could expose or
 * overwrite a private key.
 */
import { createPrivateKey, generateKeyPairSync, type KeyObject } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { fileURLToPath } from 'node:url'

const project = fileURLToPath(new URL('../..', import.meta.url))

/** Writes a new private key, and its public half beside it as `<file>.pub`. */
export function writeKeyPair(file: string): void {
  // `project` ends with a separator, so a sibling folder whose name merely begins the same is not
  // refused.
  if (path.resolve(file).startsWith(project)) throw new Error('A chave privada não pode ficar dentro do projeto.')
  if (existsSync(file))
    throw new Error(`${file} já existe: sem essa chave, os caixas instalados não se atualizam mais.`)
  const { publicKey, privateKey } = generateKeyPairSync('ed25519')
  mkdirSync(path.dirname(file), { recursive: true })
  // `wx` fails if the file has appeared since the check above, and 0o600 leaves it to its owner
  // alone.
  writeFileSync(file, privateKey.export({ type: 'pkcs8', format: 'pem' }), { mode: 0o600, flag: 'wx' })
  writeFileSync(`${file}.pub`, publicKey.export({ type: 'spki', format: 'pem' }))
}

export function readPrivateKey(file: string): KeyObject {
  const text = readFileSync(file, 'utf8')
  // A public key lacks these words and becomes null, so it gets the same message as a key of
  // another type.
  const key = text.includes('PRIVATE KEY') ? createPrivateKey(text) : null
  if (key?.asymmetricKeyType !== 'ed25519') throw new Error(`${file} não é uma chave privada Ed25519.`)
  return key
}
