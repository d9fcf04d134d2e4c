import { randomBytes } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import type { Environment } from '../environment'
import { getMessage } from '../file/log'
import { retryWhileLockedSync } from '../file/retryWhileLocked'
import { writeFileWholeSync } from '../file/writeFileWhole'
import { openForUser, sealForUser } from './userSeal'

const SEALED = 'windows-user:'

/**
 * The key to every secret of this terminal, made at its first start. No copy of the data folder carries it, and on
 * Windows it is of no use to whoever carries the disk away: it is sealed for the user who runs the terminal.
 */
export function readSecretKey(environment: Environment): string {
  const { keyFolder } = environment
  const file = path.join(keyFolder, 'terminal.key')
  const stored = existsSync(file) ? retryWhileLockedSync(() => readFileSync(file, 'utf8')).trim() : ''
  const known = stored.startsWith(SEALED) ? openKey(stored.slice(SEALED.length), environment) : stored
  const key = /^[0-9a-f]{64}$/.test(known) ? known : randomBytes(32).toString('hex')
  if (key !== known || (known === stored && process.platform === 'win32')) {
    writeFileWholeSync(file, sealKey(key, environment))
  }
  return key
}

/**
 * The key without its seal. Empty when it was sealed for another user: its secrets are lost, and the Portal sends them
 * again.
 */
function openKey(sealed: string, { log }: Environment): string {
  try {
    return openForUser(Buffer.from(sealed, 'base64')).toString('hex')
  } catch (error) {
    log.error('[SECRET] A chave deste terminal não abre para este usuário; outra será criada:', getMessage(error))
    return ''
  }
}

function sealKey(key: string, { log }: Environment): string {
  if (process.platform !== 'win32') return key
  try {
    return SEALED + sealForUser(Buffer.from(key, 'hex')).toString('base64')
  } catch (error) {
    log.warn('[SECRET] A chave deste terminal ficou sem o selo do usuário:', getMessage(error))
    return key
  }
}
