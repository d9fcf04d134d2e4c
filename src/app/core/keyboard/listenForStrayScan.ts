import { createScanDetector, getKeyEventTime, SCAN_ENTER_MAX_GAP_MS } from '@/sale/input'

/** The digits of a product, from EAN-8 to the code of a whole box, behind whatever was typed. */
const PRODUCT_CODE = /\d{8,14}$/

/**
 * Listens to the keys of something that asks for words or an amount. On the Enter behind a product that was scanned there
 * it answers the code: that is no answer, and unless the sale hears of it the customer would not pay for it.
 */
export function listenForStrayScan(): (event: KeyboardEvent, text: string) => string | null {
  const detector = createScanDetector({ maxEnterGapMs: SCAN_ENTER_MAX_GAP_MS })
  return (event, text) => {
    const time = getKeyEventTime(event)
    detector.onKeyDown(event, time)
    const code = event.key === 'Enter' ? text.match(PRODUCT_CODE)?.[0] : undefined
    return code && detector.isScanned(code, time) ? code : null
  }
}
