import { SCAN_BURST_GAP_MS } from '@/core/keyboard/scanDetector'

type Key = Pick<KeyboardEvent, 'key' | 'timeStamp'>

/**
 * Hears every key, and answers the code at the Enter that ends it. A scan counts whole or not at all: of one that met a
 * closed door, the tail would be the short code of another product.
 */
export function createScannerBuffer(): (key: Key, isOpen: boolean) => string | null {
  let digits = ''
  let isSpoiled = false
  let lastKeyAt = Number.NEGATIVE_INFINITY
  return ({ key, timeStamp }, isOpen) => {
    isSpoiled = !isOpen || (isSpoiled && timeStamp - lastKeyAt < SCAN_BURST_GAP_MS)
    lastKeyAt = timeStamp
    const code = key === 'Enter' && !isSpoiled ? digits : ''
    digits = !isSpoiled && /^\d$/.test(key) ? digits + key : ''
    if (key === 'Enter') isSpoiled = false
    return code || null
  }
}
