import { SCAN_ENTER_MAX_GAP_MS, SCAN_INTER_KEY_MS } from './scanDetector'

/** What the time between the keys says of one of them: a scanner types like a keyboard, but faster than any hand. */
export interface KeyRhythm {
  /** Milliseconds since the key before it that wrote a character. */
  sinceCharacter: number
  /** Whether a character has come behind it by now. */
  isFollowed: () => boolean
  /** The code of a product that a scanner typed, at the Enter that ends it. Where no product was asked, it is no answer. */
  scannedProduct: string | null
}

/** The digits of a product, from EAN-8 to the code of a whole box. */
const PRODUCT_CODE = /^\d{8,14}$/

/** Hears every key once, in their order. */
export function watchRhythm(): (event: KeyboardEvent) => KeyRhythm {
  let burst = ''
  let characters = 0
  let lastCharacterAt = Number.NEGATIVE_INFINITY
  return ({ key, timeStamp }) => {
    const sinceCharacter = timeStamp - lastCharacterAt
    const isEndOfScan = key === 'Enter' && sinceCharacter <= SCAN_ENTER_MAX_GAP_MS && PRODUCT_CODE.test(burst)
    const scannedProduct = isEndOfScan ? burst : null
    if (key.length === 1) {
      burst = sinceCharacter < SCAN_INTER_KEY_MS ? burst + key : key
      characters += 1
      lastCharacterAt = timeStamp
    } else {
      burst = ''
    }
    const heard = characters
    return { sinceCharacter, isFollowed: () => characters > heard, scannedProduct }
  }
}
