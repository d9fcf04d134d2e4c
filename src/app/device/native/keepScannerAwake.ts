import { isAndroid } from '@/helper/Function/platform'
import { logFailure } from '@/helper/Function/report/logFailure'
import { getNativePlugin } from './getNativePlugin'

const RESTART_MS = 30_000

const RESTARTS: Record<string, (() => Promise<unknown>) | undefined> = {
  sk210: () => getNativePlugin('GertecSK210').startBarcodeScanner(),
  m11: () => getNativePlugin('ElginM11Scanner').startScanner(),
}

/** Some built-in scanners fall asleep unless they are started again and again. Answers how to stop. */
export function keepScannerAwake(printerAddress: string): () => void {
  const restart = RESTARTS[printerAddress]
  if (!restart || !isAndroid()) return () => {}
  const timer = setInterval(async () => {
    try {
      await restart()
    } catch (error) {
      logFailure('Falha ao reativar o leitor do aparelho:', error)
    }
  }, RESTART_MS)
  return () => clearInterval(timer)
}
