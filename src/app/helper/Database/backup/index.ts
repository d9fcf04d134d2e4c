import type { SnapshotEntry } from '@shell/channels'
import type { HelperSettings } from '@/type/HelperSettings'

export type { SnapshotEntry }

export type RecoveryReason = 'open_unavailable' | 'canary' | 'reactive' | 'manual' | 'unknown'

export function isBackupRecoveryEnabled(_settings: HelperSettings): boolean {
  return false
}

export async function dbBackupSyncConfig(_settings: HelperSettings): Promise<boolean> {
  throw new Error('dbBackupSyncConfig: not built yet')
}

export async function dbConsumeHardwareAccelerationAutoFlag(): Promise<boolean> {
  throw new Error('dbConsumeHardwareAccelerationAutoFlag: not built yet')
}

export async function dbClearAllBackups(): Promise<boolean> {
  throw new Error('dbClearAllBackups: not built yet')
}

export async function dbBackupFull(): Promise<SnapshotEntry | false> {
  throw new Error('dbBackupFull: not built yet')
}

export async function listBackups(): Promise<SnapshotEntry[]> {
  throw new Error('listBackups: not built yet')
}

/** The snapshot that an automatic recovery restores: the newest one known to be sound. */
export async function findSoundBackup(): Promise<SnapshotEntry | null> {
  throw new Error('findSoundBackup: not built yet')
}

export async function clearRecoveryState(): Promise<boolean> {
  throw new Error('clearRecoveryState: not built yet')
}

export async function dbRestoreBackup(_name: string): Promise<boolean> {
  throw new Error('dbRestoreBackup: not built yet')
}

export async function forceRestoreLatest(): Promise<boolean> {
  throw new Error('forceRestoreLatest: not built yet')
}

export async function triggerRecovery(_reason: RecoveryReason = 'unknown'): Promise<boolean | 'blocked'> {
  throw new Error('triggerRecovery: not built yet')
}
