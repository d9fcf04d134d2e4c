import { isAndroid } from '@/helper/Function/platform'
import { getLocalSettings } from '@/helper/Function/settings/getLocalSettings'
import { getNativePlugin } from './getNativePlugin'
import { tryDevice } from './tryDevice'

const hasSunmiScanner = () => isAndroid() && getLocalSettings().printer?.address === 'sunmi'

/** Switches the barcode reader on that Sunmi devices have built in; nothing on others. */
export function startSunmiScanner(): void {
  if (hasSunmiScanner()) void tryDevice('ligar o leitor do aparelho', () => getNativePlugin('Sunmi').startScanner())
}

export function stopSunmiScanner(): void {
  if (hasSunmiScanner()) void tryDevice('desligar o leitor do aparelho', () => getNativePlugin('Sunmi').stopScanner())
}
