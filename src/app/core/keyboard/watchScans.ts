import { isValidGtin } from '@/helper/Function/identifiers'
import {
  SCAN_BURST_GAP_MS,
  SCAN_ENTER_MAX_GAP_MS,
  SCAN_INTER_KEY_MS,
  SCAN_MIN_LENGTH,
  TYPED_CONFIRM_MIN_LENGTH,
} from './scanDetector'

const CUT_OFF_ENTER_GAP_MS = 50

/** What the rhythm of the keys says of one of them: a scanner types like a keyboard, only far too fast for a hand. */
export interface ScanNote {
  /** The character follows another so closely that it belongs to a scanned code, and is no command. */
  isInsideScan: boolean
  /** What a scanner ended with this Enter, as a product's code can be typed: its letters, digits and hyphens. */
  scannedCode: string | null
  /** The same with all signs, as the reader typed them. */
  scannedText: string
  /** The same where it is a product's barcode. Where no product was asked, it is no answer. */
  scannedProduct: string | null
  /** One or two characters whose Enter came at a scanner's pace, too: the card of a comanda may be so short. */
  scannedCard: string | null
  /** Enter right behind one or two fast characters: the end of a scan whose beginning is lost. */
  looksLikeTruncatedScan: boolean
  /** Enter right behind the Enter of a scan: some scanners end each code with two. By heart a hand types short codes so. */
  isSecondEnter: boolean
}

/** From EAN-8 to the code of a whole box. */
export const isBarcode = (text: string) => text.length <= 14 && isValidGtin(text)

/** Hears every key once, in their order. */
export function watchScans(): (event: KeyboardEvent, isConfirm: boolean) => ScanNote {
  let burst = ''
  let code = ''
  /** A hand typed right before it: only a barcode is surely whole. */
  let isBehindHand = false
  let lastAt = Number.NEGATIVE_INFINITY
  /** When the key before this one ended a scan. */
  let scannedAt = Number.NEGATIVE_INFINITY
  return ({ key, shiftKey, timeStamp }, isConfirm) => {
    // A key that has waited is older than the answer that went past it, and no part of the same code.
    const gap = timeStamp < lastAt ? Number.POSITIVE_INFINITY : timeStamp - lastAt
    const isInsideScan = key.length === 1 && gap < SCAN_INTER_KEY_MS
    if (key.length === 1) {
      if (!isInsideScan) {
        isBehindHand = burst !== '' && gap <= SCAN_BURST_GAP_MS
        burst = code = ''
      }
      burst += key
      // Caps Lock changes no code.
      if (/[a-z\d-]/i.test(key)) code += shiftKey ? key.toUpperCase() : key.toLowerCase()
      lastAt = timeStamp
    }
    const isScan = isConfirm && gap <= SCAN_ENTER_MAX_GAP_MS
    const isWhole = code.length >= SCAN_MIN_LENGTH && !isBehindHand
    const isCutOff = code !== '' && code.length < SCAN_MIN_LENGTH && !isBehindHand
    const note: ScanNote = {
      isInsideScan,
      scannedCode: isScan && (isWhole || isBarcode(code)) ? code : null,
      scannedText: burst,
      scannedProduct: isScan && isBarcode(burst) ? burst : null,
      scannedCard: isConfirm && isCutOff && gap < SCAN_INTER_KEY_MS ? code : null,
      looksLikeTruncatedScan: isConfirm && isCutOff && gap <= CUT_OFF_ENTER_GAP_MS,
      isSecondEnter: isConfirm && Math.abs(timeStamp - scannedAt) < SCAN_INTER_KEY_MS,
    }
    const isLong = (note.scannedCode?.length ?? 0) >= TYPED_CONFIRM_MIN_LENGTH
    scannedAt = isLong ? timeStamp : Number.NEGATIVE_INFINITY
    // The capital letters of a code come with their Shift.
    if (isConfirm || (key.length > 1 && key !== 'Shift')) {
      burst = code = ''
      lastAt = Number.NEGATIVE_INFINITY
    }
    return note
  }
}
