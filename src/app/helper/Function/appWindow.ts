import { requestShell, sendToShell } from '@/core/shell'
import { isDesktopShell } from './platform'

export function setAppFullScreen(active = true): void {
  if (isDesktopShell()) sendToShell('set_full_screen', { active })
  else void globalThis.android?.setFullScreen(active)
}

export function openDevTools(): void {
  sendToShell('open_dev_tools')
}

export function isWebAddress(address: string): boolean {
  return URL.canParse(address) && ['http:', 'https:'].includes(new URL(address).protocol)
}

/** Opens a page outside the application. Addresses come from outside too, so only web pages are opened. */
export function openExternalUrl(address: string): void {
  if (!isWebAddress(address)) return
  if (isDesktopShell()) sendToShell('open_external_url', { url: address })
  else if (globalThis.android) void globalThis.android.openExternalUrl(address)
  else window.open(address, '_blank', 'noopener')
}

/** Starts the program again; what it stored is on the disk before. */
export function restartApp(): void {
  if (isDesktopShell()) sendToShell('restart_app')
  else location.reload()
}

/** Brings the window to the front. */
export function focusApp(): void {
  sendToShell('focus_app')
}

/** The machine's address in the store's network, null where it can't be known. */
export async function getLocalIpAddress(): Promise<string | null> {
  return isDesktopShell() ? requestShell('get_local_ip_address') : null
}

/** A barcode read with the camera of an Android terminal; null everywhere else. */
export async function captureCameraBarcode(): Promise<string | null> {
  return (await globalThis.android?.captureBarcode()) ?? null
}
