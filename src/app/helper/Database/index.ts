/** The local database: its tables, its opening, its care, and its recovery from snapshots. */

export {
  clearRecoveryState,
  dbBackupFull,
  dbBackupSyncConfig,
  dbClearAllBackups,
  dbConsumeHardwareAccelerationAutoFlag,
  dbRestoreBackup,
  findSoundBackup,
  forceRestoreLatest,
  isBackupRecoveryEnabled,
  listBackups,
  markDatabaseSound,
  type RecoveryReason,
  triggerRecovery,
} from './backup'
export { clearOldData } from './clearOldData'
export { isCriticalWriteInProgress, runCriticalWrite } from './criticalWrite'
export { db, type LocalDatabase } from './database'
export {
  classifyDatabaseError,
  DATABASE_ERROR_TYPE,
  type DatabaseErrorType,
  isDatabaseClosedError,
  isDatabaseUnavailableError,
  isDatabaseVersionError,
} from './databaseErrors'
export { dbUpdateLastSignal } from './dbUpdateLastSignal'
export { deleteUnnumberedDocuments } from './deleteUnnumberedDocuments'
export { normalizeProductCode } from './normalizeProductCode'
export { dropDatabase, isDatabaseOpen, type OpenResult, openDatabase } from './openDatabase'
export { readUntilChanged } from './readUntilChanged'
export {
  ABORTED_WRITE_MESSAGE,
  isAbortedWriteError,
  isStorageFullError,
  STORAGE_FULL_MESSAGE,
  storageErrorMessage,
} from './storageErrors'
export {
  estimateStorage,
  formatStorageSize,
  getFreeDiskBytes,
  type PersistenceResult,
  requestPersistentStorage,
  type StorageEstimateResult,
} from './storageSpace'
export { UPDATE_COMMANDS, type UpdateCommand } from './updateCommands'
