import { getKeyEventTime, SCAN_ENTER_MAX_GAP_MS, SCAN_INTER_KEY_MS } from '@/sale/input'

/** The digits of a product, from EAN-8 to the code of a whole box. */
const PRODUCT_CODE = /^\d{8,14}$/

/**
 * Listens to the keys of something that does not ask for products. On the Enter behind one that was scanned there it
 * answers the code: that is no answer, and unless the sale hears of it the customer would not pay for it.
 */
export function listenForStrayScan(): (event: KeyboardEvent) => string | null {
  let burst = ''
  let heardAt = Number.NEGATIVE_INFINITY
  return event => {
    const time = getKeyEventTime(event)
    const gap = time - heardAt
    if (event.key.length === 1) {
      burst = gap < SCAN_INTER_KEY_MS ? burst + event.key : event.key
      heardAt = time
      return null
    }
    const code = event.key === 'Enter' && gap <= SCAN_ENTER_MAX_GAP_MS ? burst : ''
    burst = ''
    return PRODUCT_CODE.test(code) ? code : null
  }
}
