import type { BackupConfig } from '@shell/channels'
import type { StoredSettings } from '@/type/HelperSettings'
import { askSnapshotShell } from './askSnapshotShell'
import { isBackupRecoveryEnabled } from './isBackupRecoveryEnabled'

/** Keeps the file that the shell reads before any window exists in step with the settings. */
export function dbBackupSyncConfig(settings: StoredSettings): Promise<boolean> {
  return askSnapshotShell(
    'write_backup_config',
    false,
    { operation: 'dbBackupSyncConfig', text: 'Erro' },
    {
      enabled: isBackupRecoveryEnabled(settings),
      disableHardwareAcceleration: Boolean(settings.system?.disableHardwareAcceleration),
    },
  )
}

/** Whether the shell turned video acceleration off by itself since the last start; asking takes note of it. */
export async function dbConsumeHardwareAccelerationAutoFlag(): Promise<boolean> {
  const log = { operation: 'dbConsumeHardwareAccelerationAutoFlag', text: 'Erro' }
  const { hardwareAccelerationAutoDisabled, ...config } = await askSnapshotShell<'read_backup_config', BackupConfig>(
    'read_backup_config',
    {},
    log,
  )
  if (hardwareAccelerationAutoDisabled !== true) return false
  await askSnapshotShell('write_backup_config', false, log, config)
  return true
}
