/**
 * Tells a scanner or badge reader, which types like a keyboard, from a person: by the time between the keys alone.
 */

/** A gap of at least this between two characters is a human hand. */
export const SCAN_INTER_KEY_MS = 40
/** A longer pause ends a burst; the next character begins a new one. */
export const SCAN_BURST_GAP_MS = 300
/** Enter must follow the last character of a scan within this time. */
export const SCAN_ENTER_MAX_GAP_MS = 120
export const SCAN_MIN_LENGTH = 3
/** The longest gap inside a badge scanned into the fields of the login or of the permission prompt. */
export const CREDENTIAL_SCAN_INTER_KEY_MS = 60

export const TYPED_CONFIRM_INTER_KEY_MS = 60
export const TYPED_CONFIRM_MIN_LENGTH = 6
export const TYPED_CONFIRM_MAX_ENTER_GAP_MS = 150

/** Where a product code came from. */
export type EntrySource = 'scanner' | 'typed'

export type DetectorKey = Pick<KeyboardEvent, 'key'> & Partial<Pick<KeyboardEvent, 'ctrlKey' | 'metaKey' | 'repeat'>>

export interface ScanDetector {
  onKeyDown(event: DetectorKey, time?: number): void
  /** Tells the field's value: one that the keys did not type was edited or pasted. */
  onChange(value: string): void
  isScanned(value: string, time?: number | null): boolean
  reset(): void
}

export interface ScanDetectorOptions {
  interKeyMs?: number
  minLength?: number
  maxEnterGapMs?: number | null
}

export function createScanDetector({
  interKeyMs = SCAN_INTER_KEY_MS,
  minLength = SCAN_MIN_LENGTH,
  maxEnterGapMs = null,
}: ScanDetectorOptions = {}): ScanDetector {
  let buffer = ''
  let lastKeyAt = 0
  let typed = false

  return {
    onKeyDown(event, time = Date.now()) {
      if (event.key === 'Backspace' || event.key === 'Delete') {
        typed = true
        return
      }
      if (event.key.length !== 1) return
      if (event.ctrlKey || event.metaKey) {
        typed = true
        return
      }

      const gap = time - lastKeyAt
      if (buffer === '' || gap > SCAN_BURST_GAP_MS) {
        buffer = event.key
        typed = false
      } else {
        if (gap >= interKeyMs) typed = true
        buffer += event.key
      }
      if (event.repeat) typed = true
      lastKeyAt = time
    },
    onChange(value) {
      if (value !== buffer) typed = true
    },
    isScanned(value, time = null) {
      if (maxEnterGapMs !== null && time !== null && time - lastKeyAt > maxEnterGapMs) return false
      return !typed && buffer.length >= minLength && value === buffer
    },
    reset() {
      buffer = ''
      lastKeyAt = 0
      typed = false
    },
  }
}

/** Listens to a whole code being entered, and tells at its Enter whether a hand typed it. */
export function createTypedConfirmDetector(): ScanDetector {
  return createScanDetector({
    interKeyMs: TYPED_CONFIRM_INTER_KEY_MS,
    minLength: TYPED_CONFIRM_MIN_LENGTH,
    maxEnterGapMs: TYPED_CONFIRM_MAX_ENTER_GAP_MS,
  })
}

/** Whether the login just confirmed was read from a badge. */
export function isCredentialScanned(
  user: string,
  password: string,
  userDetector: ScanDetector,
  passwordDetector: ScanDetector,
): boolean {
  return user && !password ? userDetector.isScanned(user) : passwordDetector.isScanned(password)
}

/** The moment of the key press itself: a busy page hears of it later. */
export function getKeyEventTime(event: Pick<KeyboardEvent, 'timeStamp'>): number {
  return event.timeStamp > 0 ? event.timeStamp : performance.now()
}

/** The wall clock at the key press, however late the page hears of it: a slow checkout must not take a scanner for a hand. */
export function getKeyWallTime(event: Pick<KeyboardEvent, 'timeStamp'>): number {
  const delay = event.timeStamp > 0 ? performance.now() - event.timeStamp : 0
  return Date.now() - Math.max(0, delay)
}

/** Whether a code confirmed with Enter was scanned or typed; each code is judged on its own keys. */
export function classifyEntrySource(
  detector: ScanDetector,
  code: string | null | undefined,
  time: number,
): EntrySource {
  const text = code ?? ''
  // A quantity typed before the scan ("3*") is no part of what the scanner sent.
  const scanned = detector.isScanned(text, time) || detector.isScanned(text.replace(/^\d+\*/, ''), time)
  detector.reset()
  return scanned ? 'scanner' : 'typed'
}
