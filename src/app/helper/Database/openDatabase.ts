import type { DatabaseErrorType } from './databaseErrors'

export interface OpenResult {
  opened: boolean
  /** The number of the attempt that succeeded, or of the last one tried. */
  attempts: number
  error: unknown
  errorType: DatabaseErrorType | null
}

/** Opens the local database, patiently; never throws. */
export async function openDatabase(): Promise<OpenResult> {
  throw new Error('openDatabase: not built yet')
}

/** Closes and reopens the database; calls that come meanwhile share it. */
export async function reopenDatabase(): Promise<void> {
  throw new Error('reopenDatabase: not built yet')
}

/** Deletes the whole local database. */
export async function dropDatabase(): Promise<void> {
  throw new Error('dropDatabase: not built yet')
}
