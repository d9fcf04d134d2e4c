import { isAndroid } from '@/helper/Function/platform'
import { getNativePlugin } from './getNativePlugin'
import { tryDevice } from './tryDevice'

const RESTART_MS = 30_000

const RESTARTS: Record<string, (() => Promise<unknown>) | undefined> = {
  sk210: () => getNativePlugin('GertecSK210').startBarcodeScanner(),
  m11: () => getNativePlugin('ElginM11Scanner').startScanner(),
}

/** Some built-in scanners fall asleep unless they are started again and again. Answers how to stop. */
export function keepScannerAwake(printerAddress: string): () => void {
  const restart = RESTARTS[printerAddress]
  if (!restart || !isAndroid()) return () => {}
  const timer = setInterval(() => tryDevice('reativar o leitor do aparelho', restart), RESTART_MS)
  return () => clearInterval(timer)
}
