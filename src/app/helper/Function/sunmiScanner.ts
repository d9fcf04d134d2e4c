import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'

const hasSunmiScanner = () => getLocalSettings().printer?.address === 'sunmi'

/** Switches the barcode reader on that Sunmi devices have built in; nothing on others. */
export function startSunmiScanner(): void {
  if (hasSunmiScanner()) globalThis.android?.startSunmiScanner()
}

export function stopSunmiScanner(): void {
  if (hasSunmiScanner()) globalThis.android?.stopSunmiScanner()
}
