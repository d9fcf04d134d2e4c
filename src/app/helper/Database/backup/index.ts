/**
 * The application's side of the snapshots of the data folder: the shell copies and restores, this side says when.
 * Only on the Windows desktop; elsewhere every operation answers false or an empty list and touches nothing.
 */

export { isBackupRecoveryEnabled, isWindowsDesktopShell } from './isBackupRecoveryEnabled'
export { publishBackupTool } from './publishBackupTool'
export {
  clearRecoveryState,
  dbRestoreBackup,
  forceRestoreLatest,
  type RecoveryReason,
  triggerRecovery,
} from './recovery'
export { dbBackupSyncConfig, dbConsumeHardwareAccelerationAutoFlag } from './shellConfig'
export { dbBackupFull, dbClearAllBackups, findSoundBackup, listBackups, markDatabaseSound } from './snapshots'
