import { isEditableElement } from '../kit/isEditableElement'
import { type KeyNote, takeKeys } from './keyRoad'

/** A scanner leaves less between two characters than any hand. */
const SCAN_GAP_MS = 40

/**
 * Acts on a key that somebody pressed. Whoever scans a product while a dialog is open has answered nothing: a character
 * waits whether another one follows at once, and the Enter behind a code is no answer either.
 */
export function actUnlessScanned({ key }: KeyboardEvent, { sinceCharacter }: KeyNote, act: () => unknown): void {
  const isCharacter = key.length === 1
  const isScannable = (isCharacter || key === 'Enter') && !isEditableElement(document.activeElement)
  if (isScannable && sinceCharacter < SCAN_GAP_MS) return
  if (!isScannable || !isCharacter) {
    act()
    return
  }
  const timer = window.setTimeout(() => {
    stopListening()
    act()
  }, SCAN_GAP_MS)
  const stopListening = takeKeys('tools', next => {
    if (next.key.length === 1) {
      window.clearTimeout(timer)
      stopListening()
    }
    return false
  })
}
