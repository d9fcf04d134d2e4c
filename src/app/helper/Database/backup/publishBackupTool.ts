/*
 * Puts one object on the global scope, through which the snapshot and recovery functions can be
 * called by hand. Its entries hand over to the neighbouring modules, except for the two folders,
 * which come from the shell's start record. The two restores only schedule the work for the next
 * start, so they pass through a helper that restarts the program once the shell has accepted.
 */
import type { SnapshotEntry } from '@shell/channels'
import { startRecord } from '@/core/shell'
import { restartApp } from '@/helper/Function/appWindow'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import type { StoredSettings } from '@/type/HelperSettings'
import { dbRestoreBackup, forceRestoreLatest, type RecoveryReason, triggerRecovery } from './recovery'
import { dbBackupSyncConfig } from './shellConfig'
import { dbBackupFull, listBackups } from './snapshots'

/** The snapshot tool that support and the scenes reach as `__backup`. */
export interface BackupTool {
  list: () => Promise<SnapshotEntry[]>
  full: () => Promise<SnapshotEntry | false>
  restore: (name: string) => Promise<boolean>
  forceRestoreLatest: () => Promise<boolean>
  triggerRecovery: (reason?: RecoveryReason) => Promise<boolean | 'blocked'>
  /** The folder with the snapshots. */
  dir: () => string
  /** The folder they are taken of. */
  src: () => string
  syncConfig: (settings?: StoredSettings) => Promise<boolean>
}

declare global {
  var __backup: BackupTool | undefined
}

export function publishBackupTool(): void {
  globalThis.__backup = {
    list: listBackups,
    full: dbBackupFull,
    restore: name => restartWhen(dbRestoreBackup(name)),
    forceRestoreLatest: () => restartWhen(forceRestoreLatest()),
    // Not wrapped in restartWhen: triggerRecovery restarts by itself, and its 'blocked' is truthy,
    // so the wrapper would restart after a refusal.
    triggerRecovery: (reason = 'manual') => triggerRecovery(reason),
    dir: () => `${startRecord.productFolder}/backups`,
    src: () => startRecord.userDataFolder,
    syncConfig: (settings = getLocalSettings()) => dbBackupSyncConfig(settings),
  }
}

async function restartWhen(scheduled: Promise<boolean>): Promise<boolean> {
  const isScheduled = await scheduled
  if (isScheduled) restartApp()
  return isScheduled
}
