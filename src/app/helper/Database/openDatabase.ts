import type Dexie from 'dexie'
import { storage } from '@/core/storage'
import { isBackupRecoveryEnabled } from '@/helper/Database/backup/isBackupRecoveryEnabled'
import { publishBackupTool } from '@/helper/Database/backup/publishBackupTool'
import { triggerRecovery } from '@/helper/Database/backup/recovery'
import { getErrorMessage } from '@/helper/Function/errors'
import { reportError } from '@/helper/Function/report/reportError'
import { sleep } from '@/helper/Function/sleep'
import { db } from './database'
import {
  classifyDatabaseError,
  DATABASE_ERROR_TYPE,
  type DatabaseErrorType,
  isDatabaseClosedError,
  isPassingDatabaseError,
} from './databaseErrors'

const ATTEMPT_WAITS_MS = [0, 1_000, 3_000]
const OPEN_LIMIT_MS = 10_000
const LATE_OPEN_LIMIT_MS = 45_000
/** The browser needs a moment to put a damaged database away; until then nothing opens. */
const CLOSED_BY_BROWSER_MS = 1_000
/** On a full disk the browser closes a sound database, too, and opens it only when there is room again. */
const REOPEN_PAUSE_MS = 3_000

export interface OpenResult {
  opened: boolean
  /** The number of the attempt that succeeded, or of the last one tried. */
  attempts: number
  error: unknown
  errorType: DatabaseErrorType | null
}

/**
 * `isOpen` says what the rest of the program may expect: it is false while the program itself closes the database, so
 * that this is not taken for a failure.
 */
const connection = {
  isOpen: false,
  opening: null as PromiseLike<unknown> | null,
  /** The opening that was begun before the boot came to it. */
  early: null as PromiseLike<unknown> | null,
  reopening: null as Promise<void> | null,
}

/** The background loops leave the database alone until the boot has opened it. */
export function isDatabaseOpen(): boolean {
  return connection.isOpen
}

/** Begins the boot's first attempt: the disk works while the logo is drawn. The boot hears how it ended. */
export function beginOpeningDatabase(): void {
  connection.early = beginOpening()
  connection.early.then(undefined, () => undefined)
}

/** Opens the local database, patiently: slow and busy disks get three attempts. Never throws. */
export async function openDatabase(): Promise<OpenResult> {
  // Support reaches them from the diagnostic console.
  Object.assign(globalThis, { db })
  publishBackupTool()

  let attempts = 0
  let error: unknown = null
  let errorType: DatabaseErrorType | null = null

  for (const wait of ATTEMPT_WAITS_MS) {
    if (connection.isOpen) return openedAt(attempts)
    await sleep(wait)
    attempts += 1
    const opening = attempts === 1 ? openNow() : reopenDatabase()
    try {
      await withinLimit(opening, OPEN_LIMIT_MS)
      return openedAt(attempts)
    } catch (failure) {
      error = failure
      errorType = classifyDatabaseError(failure)
      reportFailedAttempt(attempts, errorType, failure)
    }
    if (errorType === DATABASE_ERROR_TYPE.TIMEOUT && (await finishesLate(opening))) return openedAt(attempts)

    const mayPass = errorType === DATABASE_ERROR_TYPE.TIMEOUT || errorType === DATABASE_ERROR_TYPE.TRANSIENT
    if (mayPass && attempts < ATTEMPT_WAITS_MS.length) continue
    // An attempt that still succeeds would open the database behind the screen that says it can't be opened, and it
    // would be used before the boot has looked at it.
    closeAfterFailure()
    break
  }
  return { opened: false, attempts, error, errorType }
}

function openedAt(attempts: number): OpenResult {
  return { opened: true, attempts, error: null, errorType: null }
}

function beginOpening(): PromiseLike<unknown> {
  // The same function is never added twice, here and below.
  db.on('ready', watchConnection, true)
  connection.opening = db.open()
  return connection.opening
}

async function openNow(): Promise<void> {
  const opening = connection.early ?? beginOpening()
  connection.early = null
  await opening
  connection.isOpen = true
  globalThis.addEventListener?.('unhandledrejection', recoverFromClosedDatabase)
}

/**
 * The browser closes a database that it finds damaged, and opens an empty one in its place. That one is refused: with a
 * new canary in it, nothing would show any more that the sales are gone. The boot makes this comparison itself.
 */
async function watchConnection(database: Dexie): Promise<void> {
  database.backendDB().addEventListener('close', reopenAfterBrowser)
  if (!connection.isOpen) return
  const signal = Number((await database.table('meta').get('lastSignal'))?.value) || 0
  if (signal >= Number(storage.getItem('lastSignal'))) return
  throw new Error('O banco local foi fechado e voltou com dados anteriores.')
}

/**
 * Opens the database again at once, and not when the next sale needs it: a recovery then comes before the next
 * customer.
 */
async function reopenAfterBrowser(): Promise<void> {
  await sleep(CLOSED_BY_BROWSER_MS)
  for (let attempt = 1; connection.isOpen; attempt++) {
    try {
      await db.open()
      return
    } catch (error) {
      const text = `Banco local fechado pelo navegador: ${getErrorMessage(error)}`
      if (attempt === 1) reportError('high', 'terminal-database', text)
      if (!isPassingDatabaseError(error)) {
        if (isBackupRecoveryEnabled()) void triggerRecovery('reactive')
        return
      }
    }
    await sleep(REOPEN_PAUSE_MS)
  }
}

/** Closes and reopens the database; calls that come meanwhile share it. */
export function reopenDatabase(): Promise<void> {
  connection.reopening ??= closeAndOpen().finally(() => {
    connection.reopening = null
  })
  return connection.reopening
}

async function closeAndOpen(): Promise<void> {
  try {
    closeDatabase()
    await cancelledOpening()
    await openNow()
  } catch (error) {
    reportError('high', 'terminal-database', `Erro ao fechar e reabrir o banco de dados: ${getErrorMessage(error)}`)
    throw error
  }
}

/**
 * Waits for the end of the opening that was just cancelled. Before it a new one would join it and fail as "closed": a
 * slow disk would look like a broken database, and an older copy be restored over it.
 */
async function cancelledOpening(): Promise<void> {
  await connection.opening?.then(undefined, () => undefined)
}

/** Deletes the whole local database. */
export async function dropDatabase(): Promise<void> {
  connection.isOpen = false
  await db.delete()
}

function closeDatabase(): void {
  connection.isOpen = false
  db.close()
}

function closeAfterFailure(): void {
  try {
    closeDatabase()
  } catch (error) {
    console.warn('Erro ao fechar o banco após falha de abertura.', error)
  }
}

/** Fails when the work takes longer; the work itself goes on. */
async function withinLimit(work: Promise<void>, limitMs: number): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      const error = new Error(`Tempo limite de ${limitMs} ms excedido ao abrir o banco`)
      error.name = 'TimeoutError'
      reject(error)
    }, limitMs)
  })
  try {
    await Promise.race([work, limit])
  } finally {
    clearTimeout(timer)
  }
}

/** A disk that needs half a minute still opens the right database, which is better than trying again. */
async function finishesLate(opening: Promise<void>): Promise<boolean> {
  try {
    await withinLimit(opening, LATE_OPEN_LIMIT_MS)
  } catch (error) {
    console.warn('O banco local não terminou de abrir.', error)
  }
  return connection.isOpen
}

function reportFailedAttempt(attempt: number, errorType: DatabaseErrorType, error: unknown): void {
  const event = {
    event: 'database_open_attempt_failed',
    attempt,
    maxAttempts: ATTEMPT_WAITS_MS.length,
    errorType,
    error: getErrorMessage(error),
  }
  reportError('high', 'terminal-database', JSON.stringify(event))
}

/** The database was closed under the running application: it must come back before the next sale. */
function recoverFromClosedDatabase(event: PromiseRejectionEvent): void {
  if (!connection.isOpen || !isDatabaseClosedError(event.reason) || isPassingDatabaseError(event.reason)) return
  if (isBackupRecoveryEnabled()) void triggerRecovery('reactive')
}
