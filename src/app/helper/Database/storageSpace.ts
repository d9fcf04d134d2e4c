/*
 * Finds out how much room the local data has, from the browser's storage manager and from the
 * shell, and writes byte counts as text. Missing interfaces and failed questions end as null or
 * `supported: false`, so callers need no catch of their own. The free space of the disk is
 * remembered in the module, because the shell may take seconds to answer.
 */
import { hasShell, requestShell } from '@/core/shell'
import { sleep } from '@/helper/Function/sleep'

const FREE_DISK_ANSWER_AGE_MS = 120_000
const FREE_DISK_TIMEOUT_MS = 6_000
const GIB = 1_073_741_824
const MIB = 1_048_576

export interface PersistenceResult {
  supported: boolean
  persisted?: boolean
  requested?: boolean
}

export interface StorageEstimateResult {
  /** Granted to the application's storage, in bytes. */
  free: number | undefined
  /** Used by it, in bytes. */
  database: number | undefined
  usagePercent: number | null
}

/** Asks the platform not to throw the local data away when the disk gets full. */
export async function requestPersistentStorage(): Promise<PersistenceResult> {
  try {
    const manager = globalThis.navigator?.storage
    if (!manager?.persist || !manager.persisted) return { supported: false }
    // Storage that is persistent already is not asked for again, as some browsers put the question
    // to the user.
    if (await manager.persisted()) return { supported: true, persisted: true, requested: false }
    return { supported: true, persisted: await manager.persist(), requested: true }
  } catch (error) {
    console.error('Falha ao pedir armazenamento persistente:', error)
    return { supported: false }
  }
}

export async function estimateStorage(): Promise<StorageEstimateResult | null> {
  try {
    const estimate = await globalThis.navigator?.storage?.estimate?.()
    if (!estimate) return null
    const { quota: free, usage: database } = estimate
    // A quota that is missing or 0 gives null instead of a division by zero; 250 used of 1000
    // gives 25.
    return { free, database, usagePercent: free ? ((database ?? 0) / free) * 100 : null }
  } catch (error) {
    console.warn('Falha ao estimar o armazenamento.', error)
    return null
  }
}

let lastFreeDisk: { bytes: number | null; askedAt: number } | null = null

/** Free bytes of the disk with the application's data; null when nobody knows. The answer is kept for two minutes. */
export async function getFreeDiskBytes(): Promise<number | null> {
  if (lastFreeDisk && performance.now() - lastFreeDisk.askedAt < FREE_DISK_ANSWER_AGE_MS) return lastFreeDisk.bytes
  const bytes = await askFreeDiskBytes()
  // A null is kept as well: after a timeout callers get it at once for two minutes, instead of
  // waiting six seconds again.
  lastFreeDisk = { bytes, askedAt: performance.now() }
  return bytes
}

async function askFreeDiskBytes(): Promise<number | null> {
  if (!hasShell()) return null
  try {
    // The race ends the waiting, not the request; a late answer is dropped.
    const bytes = await Promise.race([requestShell('get_free_disk_space'), sleep(FREE_DISK_TIMEOUT_MS)])
    return typeof bytes === 'number' && Number.isFinite(bytes) ? bytes : null
  } catch (error) {
    console.warn('Falha ao consultar o espaço livre em disco.', error)
    return null
  }
}

/** 2684354560 → "2,5 GB". */
export function formatStorageSize(bytes: unknown): string {
  if (typeof bytes !== 'number' || !Number.isFinite(bytes)) return ''
  // 1610612736 becomes "1,5 GB" and 524288000 becomes "500 MB".
  return bytes >= GIB ? `${(bytes / GIB).toFixed(1).replace('.', ',')} GB` : `${Math.round(bytes / MIB)} MB`
}
