import { setTimeout as sleep } from 'node:timers/promises'

/** A file held by another process for a moment: a virus scanner, a database's lock file. */
export const LOCKED_FILE_CODES: readonly (string | undefined)[] = ['EBUSY', 'EPERM', 'EACCES']
const ATTEMPTS = 5

/** Works on a file, and tries again for a second and a half while another process holds it. */
export async function retryWhileLocked<Result>(work: () => Promise<Result>): Promise<Result> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return await work()
    } catch (error) {
      await sleep(getPause(error, attempt))
    }
  }
}

/** Works on a file at the start, where nothing else waits for the event loop. */
export function retryWhileLockedSync<Result>(work: () => Result): Result {
  for (let attempt = 1; ; attempt += 1) {
    try {
      return work()
    } catch (error) {
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, getPause(error, attempt))
    }
  }
}

/** Milliseconds until the next attempt; throws the error when there is none. */
function getPause(error: unknown, attempt: number): number {
  if (attempt === ATTEMPTS || !LOCKED_FILE_CODES.includes((error as NodeJS.ErrnoException).code)) throw error
  return 100 * 2 ** (attempt - 1)
}
