import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { readFile, rm } from 'node:fs/promises'
import path from 'node:path'
import type { ShellAnswers } from '../answers'
import type { SecretName } from '../channels'
import type { Environment } from '../environment'
import { retryWhileLocked, retryWhileLockedSync } from '../retryWhileLocked'
import { writeFileWhole, writeFileWholeSync } from '../writeFileWhole'

const CIPHER = 'aes-256-gcm'
const IV_BYTES = 12
const TAG_BYTES = 16
const NAMES: readonly SecretName[] = ['certificateContent', 'certificatePemContent', 'certificatePassword']

/**
 * The key to every secret of this terminal, made at its first start. Only the user who runs the terminal can read it,
 * and no copy of the data folder carries it.
 */
export function readSecretKey({ keyFolder }: Environment): string {
  const file = path.join(keyFolder, 'terminal.key')
  const stored = existsSync(file) ? retryWhileLockedSync(() => readFileSync(file, 'utf8')).trim() : ''
  if (/^[0-9a-f]{64}$/.test(stored)) return stored
  const key = randomBytes(32).toString('hex')
  writeFileWholeSync(file, key)
  return key
}

/** Secrets too large for the settings, one encrypted file each. */
export function answerSecrets(
  { keyFolder }: Environment,
  secretKey: string,
): Pick<ShellAnswers, 'read_secret' | 'write_secret'> {
  const key = Buffer.from(secretKey, 'hex')
  const getFile = (name: SecretName) => {
    if (!NAMES.includes(name)) throw new Error(`Segredo desconhecido: ${name}`)
    return getSecretPath(keyFolder, name)
  }
  return {
    read_secret: async ({ name }) => {
      const file = getFile(name)
      return existsSync(file) ? decrypt(await retryWhileLocked(() => readFile(file)), key) : null
    },
    write_secret: async ({ name, value }) => {
      if (value === null) await retryWhileLocked(() => rm(getFile(name), { force: true }))
      else await writeFileWhole(getFile(name), encrypt(value, key))
    },
  }
}

export async function deleteSecrets({ keyFolder }: Environment): Promise<void> {
  for (const name of NAMES) await rm(getSecretPath(keyFolder, name), { force: true })
}

const getSecretPath = (keyFolder: string, name: SecretName) => path.join(keyFolder, `${name}.secret`)

function encrypt(text: string, key: Buffer): Buffer {
  const iv = randomBytes(IV_BYTES)
  const cipher = createCipheriv(CIPHER, key, iv)
  const content = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
  return Buffer.concat([iv, cipher.getAuthTag(), content])
}

/** Null when the key is not the one it was encrypted with: the secret is lost, and the Portal sends it again. */
function decrypt(stored: Buffer, key: Buffer): string | null {
  try {
    const decipher = createDecipheriv(CIPHER, key, stored.subarray(0, IV_BYTES))
    decipher.setAuthTag(stored.subarray(IV_BYTES, IV_BYTES + TAG_BYTES))
    return decipher.update(stored.subarray(IV_BYTES + TAG_BYTES), undefined, 'utf8') + decipher.final('utf8')
  } catch {
    return null
  }
}
