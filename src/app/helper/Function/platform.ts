import { hasShell, startRecord } from '@/core/shell'
import { version as manifestVersion } from '../../../../package.json'

/** Whether the application runs in its own window, with the machine behind it. */
export function isDesktopShell(): boolean {
  return hasShell()
}

export function isAndroid(): boolean {
  return globalThis.android !== undefined
}

/** The device's operating system as the boot sequence found it: "windows", "mac", "android", "linux", "web", … */
export function getOperationalSystem(): string {
  return globalThis.operationalSystem
}

/** The version that the title shows and that every call to the Portal carries. */
export async function getAppVersion(): Promise<string> {
  return isDesktopShell() ? startRecord.version : manifestVersion
}
