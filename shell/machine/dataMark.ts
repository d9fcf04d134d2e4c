import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { existsSync } from 'node:fs'
import { readFile, rm } from 'node:fs/promises'
import path from 'node:path'
import type { ShellAnswers } from '../answers'
import type { DataMark } from '../channels'
import type { Environment } from '../environment'
import { createTurns } from '../file/createTurns'
import { retryWhileLocked } from '../file/retryWhileLocked'
import { writeFileWhole } from '../file/writeFileWhole'

const CIPHER = 'aes-256-gcm'
const IV_BYTES = 12
const TAG_BYTES = 16

const getMarkPath = ({ keyFolder }: Environment) => path.join(keyFolder, 'data.mark')

/** How far the shop's data had come, beside the key: neither a snapshot nor a copy of the data folder sets it back. */
export function answerDataMark(
  environment: Environment,
  secretKey: string,
): Pick<ShellAnswers, 'read_data_mark' | 'write_data_mark'> {
  const key = Buffer.from(secretKey, 'hex')
  const file = getMarkPath(environment)
  const inTurn = createTurns()
  return {
    read_data_mark: async () => {
      const text = existsSync(file) ? decrypt(await retryWhileLocked(() => readFile(file)), key) : null
      return text === null ? null : (JSON.parse(text) as DataMark)
    },
    write_data_mark: mark => inTurn(file, () => writeFileWhole(file, encrypt(JSON.stringify(mark), key))),
  }
}

export async function deleteDataMark(environment: Environment): Promise<void> {
  await rm(getMarkPath(environment), { force: true })
}

function encrypt(text: string, key: Buffer): Buffer {
  const iv = randomBytes(IV_BYTES)
  const cipher = createCipheriv(CIPHER, key, iv)
  const content = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
  return Buffer.concat([iv, cipher.getAuthTag(), content])
}

/** Null when the key is not the one it was encrypted with, or the file was changed by hand. */
function decrypt(stored: Buffer, key: Buffer): string | null {
  try {
    const decipher = createDecipheriv(CIPHER, key, stored.subarray(0, IV_BYTES))
    decipher.setAuthTag(stored.subarray(IV_BYTES, IV_BYTES + TAG_BYTES))
    return decipher.update(stored.subarray(IV_BYTES + TAG_BYTES), undefined, 'utf8') + decipher.final('utf8')
  } catch {
    return null
  }
}
