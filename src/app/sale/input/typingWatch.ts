/** Listens to the rhythm of the keys: a scanner types like a keyboard, only far too fast for a hand. */

import {
  createTypedConfirmDetector,
  getKeyEventTime,
  SCAN_BURST_GAP_MS,
  SCAN_ENTER_MAX_GAP_MS,
  SCAN_INTER_KEY_MS,
  SCAN_MIN_LENGTH,
} from '@/core/keyboard/scanDetector'
import type { KeyAction } from '@/type/keyActions'

const TRUNCATED_SCAN_ENTER_GAP_MS = 50

/** What the keys of this keyboard were doing; a scanner knows nothing of sales and statuses. */
const heard = {
  /** Letters and digits that came in one go. */
  burst: '',
  /** The same with all signs, as the reader typed them. */
  burstText: '',
  burstAt: 0,
  isTyped: false,
  plainKeyAt: null as number | null,
}

/** Hears what is entered on the sale's input line. */
export const typedConfirmDetector = createTypedConfirmDetector()

/** True when the character follows another so closely that it belongs to a scanned code and is no command. */
export function isInsideScan(event: KeyboardEvent): boolean {
  const time = getKeyEventTime(event)
  const isPlain = event.key.length === 1 && !event.ctrlKey && !event.altKey && !event.metaKey
  const isFast = isPlain && heard.plainKeyAt !== null && time - heard.plainKeyAt < SCAN_INTER_KEY_MS
  heard.plainKeyAt = isPlain ? time : null
  return isFast
}

/** Adds a letter or digit to the burst that may become a scanned code; `key` is what the browser read. */
export function hearCharacter(character: string, key: string, now: number): void {
  const gap = now - heard.burstAt
  if (heard.burst === '' || gap > SCAN_BURST_GAP_MS) {
    heard.burst = character
    heard.burstText = key
    heard.isTyped = false
  } else {
    heard.burst += character
    heard.burstText += key
    if (gap >= SCAN_INTER_KEY_MS) heard.isTyped = true
  }
  heard.burstAt = now
}

/** No product's code has it, but what a reader typed is not known for what it is without it. */
export function hearSign(sign: string): void {
  if (heard.burst) heard.burstText += sign
}

/** What the confirming key ends: a scanned code, or the end of one whose beginning is lost. */
export function hearConfirm(actions: readonly KeyAction[], now: number) {
  const { burst, burstText, burstAt, isTyped } = heard
  const gap = now - burstAt
  const isEnd = actions.includes('CONFIRM') && !isTyped
  return {
    scannedText: burstText,
    scannedCode: isEnd && burst.length >= SCAN_MIN_LENGTH && gap <= SCAN_ENTER_MAX_GAP_MS ? burst : null,
    looksLikeTruncatedScan:
      isEnd && burst.length > 0 && burst.length < SCAN_MIN_LENGTH && gap <= TRUNCATED_SCAN_ENTER_GAP_MS,
  }
}

export function forgetBurst(): void {
  heard.burst = ''
  heard.burstText = ''
  heard.isTyped = false
}
