import { startRecord } from '@/core/shell'
import { isDesktopShell } from '@/helper/Function/platform'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import type { StoredSettings } from '@/type/HelperSettings'

export function isWindowsDesktopShell(): boolean {
  return isDesktopShell() && startRecord.platform === 'win32'
}

/** Whether extra snapshots are taken and a failing database is restored without being asked. */
export function isBackupRecoveryEnabled(settings: StoredSettings = getLocalSettings()): boolean {
  return isWindowsDesktopShell() && settings.system?.enableBackupRecovery === true
}
