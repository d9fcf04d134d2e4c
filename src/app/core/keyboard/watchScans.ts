import { SCAN_ENTER_MAX_GAP_MS, SCAN_INTER_KEY_MS } from './scanDetector'

/** The digits of a product, from EAN-8 to the code of a whole box. */
const PRODUCT_CODE = /^\d{8,14}$/

/** Hears every key once, in their order, and answers the code of a product at the Enter that ends its scan. */
export function watchScans(): (event: KeyboardEvent) => string | null {
  let burst = ''
  let lastCharacterAt = Number.NEGATIVE_INFINITY
  return ({ key, timeStamp }) => {
    const sinceCharacter = timeStamp - lastCharacterAt
    if (key.length === 1) {
      burst = sinceCharacter < SCAN_INTER_KEY_MS ? burst + key : key
      lastCharacterAt = timeStamp
      return null
    }
    const code = key === 'Enter' && sinceCharacter <= SCAN_ENTER_MAX_GAP_MS && PRODUCT_CODE.test(burst) ? burst : null
    burst = ''
    return code
  }
}
