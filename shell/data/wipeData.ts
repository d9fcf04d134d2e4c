import { existsSync } from 'node:fs'
import { readdir, rm } from 'node:fs/promises'
import path from 'node:path'
import type { Environment } from '../environment'
import { getMessage } from '../file/log'
import { syncFolder, writeFileWhole } from '../file/writeFileWhole'
import { deleteDataMark } from '../machine/dataMark'
import { clearSnapshots } from './recovery'
import { STORAGE_FOLDER } from './terminalStorage'

/** The computer keeps its serial number. */
const KEPT_STORAGE_FILE = 'device-uuid.txt'

const getMarkPath = ({ productFolder }: Environment) => path.join(productFolder, '.wipe-data')
const remove = (target: string) => rm(target, { recursive: true, force: true, maxRetries: 10 })

/** Leaves the mark for the next start. While the page runs nothing is deleted: its loops would write it again. */
export function scheduleWipe(environment: Environment): Promise<void> {
  return writeFileWhole(getMarkPath(environment), '1')
}

/**
 * Makes this a terminal that was never set up, when that was asked for. After a power cut it begins again. Answers the
 * message of a failure, or null.
 */
export async function wipeDataIfScheduled(environment: Environment): Promise<string | null> {
  const { log, productFolder } = environment
  if (!existsSync(getMarkPath(environment))) return null
  let failure: string | null = null
  try {
    await deleteData(environment)
    log.info('[WIPE] Todos os dados foram apagados a pedido do operador')
  } catch (error) {
    failure = getMessage(error)
    log.error('[WIPE] Os dados não foram apagados por inteiro:', failure)
  }
  // Also after a failure: a mark that stayed would delete whatever is sold from now on.
  await remove(getMarkPath(environment))
  await syncFolder(productFolder)
  return failure
}

/** The database goes first: it is the likeliest to be locked, and then the terminal keeps its settings. */
async function deleteData(environment: Environment): Promise<void> {
  const { productFolder, userDataFolder } = environment
  await remove(path.join(userDataFolder, 'IndexedDB'))
  const storageFolder = path.join(userDataFolder, STORAGE_FOLDER)
  for (const name of existsSync(storageFolder) ? await readdir(storageFolder) : []) {
    if (name !== KEPT_STORAGE_FILE) await remove(path.join(storageFolder, name))
  }
  await remove(path.join(productFolder, 'settings.json'))
  await clearSnapshots(environment)
  await deleteDataMark(environment)
}
