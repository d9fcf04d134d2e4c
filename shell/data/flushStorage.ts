import { setTimeout as sleep } from 'node:timers/promises'

/** Long enough for the last changes of the page to arrive before the process ends. */
export const STORAGE_FLUSH_WAIT_MS = 500

/** Puts local storage on the disk and waits; a failure never holds back a quit, a restart or an update. */
export async function flushRendererStorageAndWait(
  flush: () => unknown,
  onError: (error: unknown) => void = () => {},
  wait = STORAGE_FLUSH_WAIT_MS,
): Promise<void> {
  const flushed = (async () => flush())().catch(onError)
  await Promise.all([flushed, sleep(wait)])
}
